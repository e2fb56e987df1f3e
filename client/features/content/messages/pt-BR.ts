/** The content feature's Brazilian Portuguese texts. */
import type { english } from './en-US.ts'

const unsavedIn = (isFolder: boolean) => (isFolder ? 'nesta pasta' : 'neste item')

export const portuguese: typeof english = {
  inbox: 'Geral',
  overview: 'Visão geral',
  canvas: 'Canvas',
  navigation: {
    draftNotRetained: (reason) =>
      `O rascunho não foi guardado neste dispositivo. Mantenha esta janela aberta. ${reason}`,
    retrying: (reason) => `Ainda não foi salvo: ${reason} O Zarvo tenta de novo automaticamente.`,
    kept: (reason) =>
      `Ainda não foi salvo: ${reason} Sua alteração fica neste dispositivo e é enviada de novo automaticamente.`,
    earlierSaving: (title) =>
      `Uma alteração anterior em ${title} ainda não foi salva, por isso esta não foi feita. Tente de novo quando ela for salva.`,
    untitled: 'Sem título',
    webLinkInvalid: 'Digite um endereço http ou https.',
    earlierRejected: (count, reason) =>
      `Salvo neste dispositivo. ${count === 1 ? 'Uma alteração anterior não foi salva' : `${count} alterações anteriores não foram salvas`}: ${reason}`,
    dismissed: 'Alteração descartada',
    draftsBeforeDeleting: (isFolder) =>
      `Salve ou descarte as alterações não salvas ${unsavedIn(isFolder)} antes de excluir.`,
    draftsBeforeMoving: (isFolder) =>
      `Salve ou descarte as alterações não salvas ${unsavedIn(isFolder)} antes de mover.`,
    workDrafts: 'Salve ou descarte os rascunhos deste Desk antes de excluí-lo.',
    baseDrafts: 'Salve ou descarte os rascunhos dos registros desta base antes de excluí-la.',
    purged: 'Desk excluído permanentemente',
    canvasTitle: (number) => `Página ${number}`,
    notUploaded: (name, reason, others) => {
      const rest = [
        '',
        ' Outro arquivo também não foi adicionado.',
        ` Outros ${others} arquivos também não foram adicionados.`,
      ]
      return `“${name}” não foi adicionado: ${reason}${rest[Math.min(others, 2)]}`
    },
    fileElsewhere: (problem): string => {
      if (problem === 'offline') {
        return 'Este arquivo ainda não está neste dispositivo. Conecte-se à internet para baixá-lo.'
      }
      return problem === 'not-in-cloud'
        ? 'Este arquivo ainda não está neste dispositivo, e o dispositivo que o adicionou ainda não o enviou. Tente de novo quando ele sincronizar.'
        : 'Este arquivo não está neste dispositivo.'
    },
  },
  files: {
    tooLarge: 'Escolha um arquivo de até 16 MiB.',
    interrupted: 'A leitura do envio foi interrompida.',
  },
  work: {
    contentUnavailable: 'O conteúdo do Desk não está disponível.',
  },
}
