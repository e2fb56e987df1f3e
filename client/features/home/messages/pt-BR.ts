/** The Brazilian Portuguese texts of Home. */
import type { PartOfDay } from '../part-of-day.ts'
import type { english } from './en-US.ts'

const GREETINGS: Record<PartOfDay, string> = {
  morning: 'Bom dia',
  afternoon: 'Boa tarde',
  evening: 'Boa noite',
}

export const portuguese: typeof english = {
  title: 'Início',
  greeting: (part, name) => GREETINGS[part] + (name && `, ${name}`),
  recent: 'Recentes',
  desks: 'Desks e Agentes',
  newDesk: 'Novo Desk',
  create: {
    menu: (desk) => `Novo em ${desk}`,
    page: 'Nova nota',
    upload: 'Enviar arquivo',
  },
  edited: 'Editado',
  updated: 'Atualizado',
  loading: 'Carregando…',
  empty: {
    recent: 'Nada editado ainda.',
    desks: 'Nenhum Desk ainda.',
  },
  recentOffline: 'Os itens recentes precisam de conexão. Mostrando a última lista.',
  recentUnavailable: 'Os itens recentes precisam de conexão.',
  retry: 'Tentar novamente',
}
