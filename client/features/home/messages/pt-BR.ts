/** The Brazilian Portuguese texts of Home. */
import type { PartOfDay } from '../part-of-day.ts'
import type { english } from './en-US.ts'

/**
 * Keyed by the same PartOfDay values as the English greetings; only the texts differ, so the
 * choice of the part stays outside the messages.
 */
const GREETINGS: Record<PartOfDay, string> = {
  morning: 'Bom dia',
  afternoon: 'Boa tarde',
  evening: 'Boa noite',
}

/**
 * The annotation makes the type checker refuse a missing key or a function with other parameters,
 * so both languages can be used interchangeably.
 */
export const portuguese: typeof english = {
  title: 'Início',
  // The parameters take their types from the English signature. An empty name leaves the greeting
  // bare, without a trailing comma.
  greeting: (part, name) => GREETINGS[part] + (name && `, ${name}`),
  recent: 'Recentes',
  desks: 'Desks e Agentes',
  newDesk: 'Novo Desk',
  terminals: 'Sessões de terminal',
  terminalOptions: (title) => `Opções do terminal: ${title}`,
  renameTerminal: 'Renomear terminal',
  stopped: 'Parado',
  created: 'Criado',
  allDay: 'Dia inteiro',
  overdue: 'Atrasada',
  // The number stands after the word: 3 gives “Mais 3” where English has “3 more”.
  more: (count) => `Mais ${count}`,
  unavailable: 'Não foi possível carregar esta seção.',
  create: {
    terminal: 'Novo terminal',
    menu: (desk) => `Novo em ${desk}`,
    page: 'Nova nota',
    canvas: 'Nova página do canvas',
    upload: 'Enviar arquivo',
  },
  edited: 'Editado',
  updated: 'Atualizado',
  loading: 'Carregando…',
  empty: {
    tasks: 'Nada para hoje.',
    events: 'Nenhum evento hoje.',
    terminals: 'Nenhuma sessão de terminal ainda.',
    terminalsOffline:
      'Seus computadores estão offline. Os terminais deles aparecem quando eles voltarem.',
    recent: 'Nada editado ainda.',
    desks: 'Nenhum Desk ainda.',
  },
  recentOffline: 'Os itens recentes precisam de conexão. Mostrando a última lista.',
  recentUnavailable: 'Os itens recentes precisam de conexão.',
  retry: 'Tentar novamente',
}
