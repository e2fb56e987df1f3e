/** The Brazilian Portuguese texts of agents and of what is started beside them. */
import type { english } from './en-US.ts'

export const portuguese: typeof english = {
  newSession: {
    folder: 'Pasta',
    selectFolder: 'Selecionar pasta',
    agentsFolder: 'A pasta dos agentes do servidor',
    folderInvalid:
      'Escreva a pasta como um caminho completo ou a partir de ~, como ~/projects/app.',
    starting: 'Iniciando…',
  },
  newTerminal: {
    title: 'Novo terminal',
    on: 'Iniciar em',
    noServers: 'Nenhum servidor pode iniciar um terminal ainda.',
    failed: 'O terminal não iniciou.',
  },
}
