/** The Brazilian Portuguese texts of the screens about this device. */
import type { english } from './en-US.ts'

/**
 * The English helper is private to its file, so this one is separate, and a change to the rule for
 * 1 must be made in both. Whole phrases are passed because more than an ending can differ: 1 gives
 * "1 terminal em execução", 2 gives "2 terminais em execução", and 0 takes the plural form too.
 */
const counted = (one: string, many: string) => (count: number) =>
  count === 1 ? `1 ${one}` : `${count} ${many}`

/**
 * Typed by the English object, so keys and function signatures must match it. Where the warning is
 * split, the first part ends in a space and the second starts with a full stop, so that the scope
 * reads on in between.
 */
export const portuguese: typeof english = {
  panel: {
    label: 'Conexão com este dispositivo',
    heading: 'Este dispositivo',
    disconnect: 'Desconectar',
    close: 'Fechar detalhes da conexão',
    closeTitle: 'Fechar',
    progress: 'Progresso da conexão',
    inProgress: 'Em andamento',
    stepStatus: { done: 'concluído', active: 'em andamento', pending: 'pendente' },
    setup: 'Configuração do navegador',
    review: 'Revisão da reinicialização',
    restartTitle: 'Reiniciar a execução neste dispositivo?',
    terminals: counted('terminal em execução', 'terminais em execução'),
    clients: counted('cliente conectado', 'clientes conectados'),
    operations: counted('operação em andamento', 'operações em andamento'),
    unknownActivity:
      'A execução neste dispositivo não informa sua atividade, então não se sabe o que está em execução.',
    restartWarning: {
      before: 'Reiniciar encerra agentes e terminais do serviço em ',
      after:
        '. Eles não são retomados automaticamente, e nada garante que sobrevivam. O conteúdo dos seus Desks e os rascunhos não salvos são mantidos.',
    },
    restartScope: 'todos os Desks e clientes conectados',
    restart: 'Reiniciar execução',
    cancel: 'Cancelar',
    details: 'Detalhes técnicos',
    state: 'Estado',
    cause: 'Causa',
    stage: 'Etapa',
    elapsed: 'Decorrido',
    // The string is shown as given; a decimal comma has to be in it already.
    seconds: (seconds) => `${seconds} s`,
    daemon: 'Serviço',
    notReachable: 'inacessível',
    endpoint: 'Ponto de execução',
    reason: 'Motivo',
    attempts: 'Tentativas recentes (guardadas só neste dispositivo)',
  },
  mainbar: {
    moreOptions: 'Mais opções',
    // The name follows "de" without an article, so it reads the same whatever its gender.
    options: (name) => `Opções de ${name}`,
    details: 'Detalhes da conexão',
    disconnect: 'Desconectar',
  },
  files: {
    title: (server) => `Arquivos em ${server}`,
    agentsFolder: 'Pasta dos agentes',
    home: 'Pasta pessoal',
    loading: 'Carregando…',
    truncated: 'Esta pasta tem mais itens do que os listados aqui.',
    emptyFolder: 'Pasta vazia',
    folderOptions: (name) => `Opções de ${name}`,
    openFolder: 'Abrir pasta',
    newAgent: 'Novo chat de IA aqui',
    newTerminal: 'Novo terminal aqui',
    pin: 'Fixar pasta',
    unpin: 'Desafixar',
    failed: 'Não foi possível ler os arquivos deste servidor.',
  },
}
