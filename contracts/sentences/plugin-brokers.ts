import { sentences } from './list.ts'

/** What a plugin is told about the content, files and programs that it asks for. */
export const pluginBrokers = sentences({
  'Choose a Desk.': 'Escolha um Desk.',
})
