/** The window's own commands, as the command palette lists them. */
import { useCoreCommands, type CoreCommand } from '@zarvo/features/commands'
import { defineMessages, useMessages } from '@zarvo/ui/messages'
import type { Regions } from './regions.ts'
import type { SettingsState } from './settings.ts'

const commandMessages = defineMessages({
  'en-US': {
    settings: 'Open Settings',
    desks: 'Show Desks & Agents',
  },
  'pt-BR': {
    settings: 'Abrir Configurações',
    desks: 'Mostrar Desks e Agentes',
  },
})

export function offerCommands({
  regions,
  settings,
}: {
  regions: Regions
  settings: SettingsState
}): void {
  const texts = useMessages(commandMessages)
  useCoreCommands((): CoreCommand[] => [
    {
      id: 'settings',
      title: () => texts.value.settings,
      keybinding: 'Mod+,',
      run: () => settings.open(),
    },
    {
      id: 'desks',
      title: () => texts.value.desks,
      run: () => regions.activities?.openWorkspace(),
    },
  ])
}
