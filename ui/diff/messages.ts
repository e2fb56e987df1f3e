/*
 * Holds the words of the diff view in en-US and pt-BR. Texts that contain a path or a count are
 * functions, so each language places the value and fits the words around it. Both languages have
 * the same keys, and the browser tests find files and buttons by the English wording, so a change
 * there has to be made in both places.
 */
import { defineMessages } from '../messages/index.ts'

export const diffMessages = defineMessages({
  'en-US': {
    openFile: 'Open file',
    label: (path: string) => `Diff for ${path}`,
    expand: (path: string) => `Expand ${path}`,
    collapse: (path: string) => `Collapse ${path}`,
    open: (path: string) => `Open ${path}`,
    renamed: (path: string) => `Renamed from ${path}`,
    retry: 'Retry',
    loading: 'Loading diff…',
    waiting: 'Waiting to load…',
    noChanges: 'No textual changes in this comparison. Refresh to update the file list.',
    before: 'Before',
    after: 'After',
    showMore: (remaining: number) => `Show more lines (${remaining} remaining)`,
    signs: { add: 'Added', delete: 'Deleted' },
    noNewline: 'No newline at end of file',
  },
  'pt-BR': {
    openFile: 'Abrir arquivo',
    label: (path: string) => `Diferenças de ${path}`,
    expand: (path: string) => `Expandir ${path}`,
    collapse: (path: string) => `Recolher ${path}`,
    open: (path: string) => `Abrir ${path}`,
    renamed: (path: string) => `Renomeado de ${path}`,
    retry: 'Tentar novamente',
    loading: 'Carregando diferenças…',
    waiting: 'Aguardando para carregar…',
    noChanges:
      'Nenhuma alteração de texto nesta comparação. Atualize para atualizar a lista de arquivos.',
    before: 'Antes',
    after: 'Depois',
    // The Portuguese verb follows the number: 1 gives 'resta 1', 500 gives 'restam 500'. The
    // English wording is the same for both.
    showMore: (remaining: number) =>
      remaining === 1
        ? 'Mostrar mais linhas (resta 1)'
        : `Mostrar mais linhas (restam ${remaining})`,
    signs: { add: 'Adicionada', delete: 'Excluída' },
    noNewline: 'Sem quebra de linha no fim do arquivo',
  },
})
