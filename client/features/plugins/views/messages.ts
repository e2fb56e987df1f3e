/*
 * Holds the texts of the activity bars, their sidebars and the search in English and Portuguese,
 * under the same keys in both; `useSidebarWidth` takes its sash labels from here.
 */
import { defineMessages } from '@zarvo/ui/messages'

export const viewsMessages = defineMessages({
  'en-US': {
    desks: 'Desks & Agents',
    terminals: 'Terminals',
    servers: 'Servers',
    settings: 'Settings',
    settingsHint: 'Settings (Ctrl/⌘+,)',
    resizeSidebar: 'Resize sidebar',
    resizeDesks: 'Resize Desks',
    resizeContextual: 'Resize contextual sidebar',
    contextual: 'Contextual Bar',
    hide: 'Hide sidebar',
    hideSidebar: (title: string) => `Hide ${title} sidebar`,
    search: {
      label: 'Search',
      placeholder: 'Search Zarvo',
      // Without keys the brackets go, together with the blank before them; `Ctrl+K` gives `Search
      // notes, files, tasks and more (Ctrl+K) · Type > for commands`.
      hint: (keys?: string) =>
        `Search notes, files, tasks and more${keys ? ` (${keys})` : ''} · Type > for commands`,
    },
  },
  'pt-BR': {
    desks: 'Desks e Agentes',
    terminals: 'Terminais',
    servers: 'Servidores',
    settings: 'Configurações',
    settingsHint: 'Configurações (Ctrl/⌘+,)',
    resizeSidebar: 'Redimensionar a barra lateral',
    resizeDesks: 'Redimensionar os Desks',
    resizeContextual: 'Redimensionar a barra lateral contextual',
    contextual: 'Barra contextual',
    hide: 'Ocultar barra lateral',
    hideSidebar: (title: string) => `Ocultar a barra lateral ${title}`,
    search: {
      label: 'Buscar',
      placeholder: 'Buscar no Zarvo',
      hint: (keys) =>
        `Busque notas, arquivos, tarefas e mais${keys ? ` (${keys})` : ''} · Digite > para comandos`,
    },
  },
})
