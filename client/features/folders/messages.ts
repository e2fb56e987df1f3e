/** The texts of the folder's tab. */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Words the folder's tab in two languages under the same keys: plain strings for fixed texts,
 * functions where a name or a count goes in. Code picks them through useMessages: useFolderFiles
 * asks the `leave` question with window.confirm, and useMutations throws two of the texts as
 * errors. Parameter types stand in the en-US functions alone, so a changed signature has to be
 * carried over to pt-BR.
 */
export const folderMessages = defineMessages({
  'en-US': {
    source: 'Folder',
    folder: (name: string) => `Folder ${name}`,
    files: 'Files',
    // Exactly one takes the singular; 0 gives "0 unsaved files".
    unsaved: (count: number) => (count === 1 ? '1 unsaved file' : `${count} unsaved files`),
    changes: 'Changes',
    newTerminal: 'New terminal here',
    close: 'Close folder',
    inFolder: 'In this folder',
    nothingHere: 'No terminals in this folder yet.',
    opening: 'Opening folder…',
    notOpen: 'This folder isn’t open',
    connect: 'Connect this device to open its folders.',
    tryAgain: 'Try again',
    openFile: 'Open a file from the folder’s tree.',
    tabs: 'Open files',
    tabActions: 'Folder tab actions',
    closeTab: (name: string) => `Close ${name}`,
    staleDraft:
      'This draft belongs to a previous workspace session. Copy or discard it before editing the new branch.',
    destinationHasDraft:
      'The destination has an unsaved draft. Save or discard it before renaming.',
    entryHasDraft: 'Save or discard unsaved drafts in this file or folder before deleting it.',
    // The names come already joined, without their folders: drafts of src/a.ts and lib/b.ts arrive
    // as "a.ts, b.ts". Saying yes clears these drafts.
    leave: (names: string) =>
      `What you typed could not be saved in: ${names}. Close the folder without it?`,
  },
  'pt-BR': {
    source: 'Pasta',
    folder: (name) => `Pasta ${name}`,
    files: 'Arquivos',
    // Noun and adjective both change with the number, so each case is a whole phrase.
    unsaved: (count) => (count === 1 ? '1 arquivo não salvo' : `${count} arquivos não salvos`),
    changes: 'Alterações',
    newTerminal: 'Novo terminal aqui',
    close: 'Fechar pasta',
    inFolder: 'Nesta pasta',
    nothingHere: 'Ainda não há terminais nesta pasta.',
    opening: 'Abrindo a pasta…',
    notOpen: 'Esta pasta não está aberta',
    connect: 'Conecte este dispositivo para abrir as pastas dele.',
    tryAgain: 'Tentar de novo',
    openFile: 'Abra um arquivo da árvore da pasta.',
    tabs: 'Arquivos abertos',
    tabActions: 'Ações da aba da pasta',
    closeTab: (name) => `Fechar ${name}`,
    staleDraft:
      'Este rascunho pertence a uma sessão anterior da pasta. Copie ou descarte-o antes de editar o novo branch.',
    destinationHasDraft:
      'O destino tem um rascunho não salvo. Salve ou descarte-o antes de renomear.',
    entryHasDraft:
      'Salve ou descarte os rascunhos não salvos deste arquivo ou pasta antes de excluir.',
    // Has to stay a question whose OK means closing, because a true answer from window.confirm
    // lets the folder go.
    leave: (names) =>
      `O que você digitou não pôde ser salvo em: ${names}. Fechar a pasta assim mesmo?`,
  },
})
