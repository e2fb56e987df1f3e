/** The window's own commands, as the command palette lists them. */
import { useCoreCommands, type CoreCommand } from '@zarvo/features/commands'
import type { ContentNavigation } from '@zarvo/features/content'
import { defineMessages, useMessages } from '@zarvo/ui/messages'
import { nextTick, watch } from 'vue'
import type { DeskSidebar, Regions } from './regions.ts'
import type { SettingsState } from './settings.ts'

const commandMessages = defineMessages({
  'en-US': {
    create: 'create add',
    settings: 'Open Settings',
    newDesk: 'New Desk',
    newNote: 'New note',
    newFolder: 'New folder',
    newFile: 'New file',
    newCanvas: 'New canvas page',
    desks: 'Show Desks & Agents',
  },
  'pt-BR': {
    create: 'criar adicionar create add',
    settings: 'Abrir Configurações',
    newDesk: 'Novo Desk',
    newNote: 'Nova nota',
    newFolder: 'Nova pasta',
    newFile: 'Novo arquivo',
    newCanvas: 'Nova página do canvas',
    desks: 'Mostrar Desks e Agentes',
  },
})

export interface CommandOwners {
  content: ContentNavigation
  regions: Regions
  settings: SettingsState
}

export function offerCommands({ content, regions, settings }: CommandOwners): void {
  const texts = useMessages(commandMessages)

  /** Acts on the Desk's sidebar once the person sees it. */
  async function inDesks(act: (sidebar: DeskSidebar) => unknown): Promise<void> {
    regions.activities?.openWorkspace()
    await nextTick()
    if (regions.deskSidebar) await act(regions.deskSidebar)
  }

  const create = (
    id: string,
    title: () => string,
    act: (sidebar: DeskSidebar) => unknown,
  ): CoreCommand => ({ id, title, keywords: () => texts.value.create, run: () => inDesks(act) })

  useCoreCommands(() => [
    {
      id: 'settings',
      title: () => texts.value.settings,
      keybinding: 'Mod+,',
      run: () => settings.open(),
    },
    create(
      'new-work',
      () => texts.value.newDesk,
      (sidebar) => sidebar.newWork(),
    ),
    create(
      'new-page',
      () => texts.value.newNote,
      (sidebar) => sidebar.newContent('page'),
    ),
    create(
      'new-folder',
      () => texts.value.newFolder,
      (sidebar) => sidebar.newContent('folder'),
    ),
    create(
      'new-file',
      () => texts.value.newFile,
      (sidebar) => sidebar.newContent('file'),
    ),
    create(
      'new-canvas',
      () => texts.value.newCanvas,
      (sidebar) => sidebar.newCanvas(),
    ),
    {
      id: 'desks',
      title: () => texts.value.desks,
      run: () => regions.activities?.openWorkspace(),
    },
  ])

  // A name that is asked for anywhere is typed in the sidebar, so the item's row has to be in sight.
  watch(
    () => content.renamingResource,
    async (resource) => {
      if (!resource || resource.kind === 'work' || content.renamingSurface !== undefined) return
      const desk = content.works.find(({ id }) => id === resource.workId)
      if (!desk) return
      if (desk.id !== content.selectedWorkId) void content.chooseWork(desk)
      await inDesks((sidebar) => sidebar.revealWork(desk.id))
    },
    { flush: 'sync' },
  )
}
