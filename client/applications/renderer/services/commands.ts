/** The window's own commands, as the command palette lists them. */
import { useCoreCommands, type CoreCommand } from '@zarvo/features/commands'
import type { ContentNavigation } from '@zarvo/features/content'
import { defineMessages, useMessages } from '@zarvo/ui/messages'
import { nextTick, watch } from 'vue'
import type { NewSession } from './new-session.ts'
import type { DeskSidebar, Regions } from './regions.ts'
import type { SettingsState } from './settings.ts'
import type { Shortcuts } from './shortcuts.ts'

/**
 * The entries 'create' and 'shortcut' are no titles but words to search by. The Portuguese ones
 * keep the English words too, so either language finds the command.
 */
const commandMessages = defineMessages({
  'en-US': {
    create: 'create add',
    settings: 'Open Settings',
    newDesk: 'New Desk',
    newNote: 'New note',
    newFolder: 'New folder',
    newFile: 'New file',
    newCanvas: 'New canvas page',
    addShortcut: 'Add shortcut to…',
    shortcut: 'link symlink alias',
    desks: 'Show Desks & Agents',
    servers: 'Show Servers',
    terminals: 'Show Terminals',
    newTerminal: 'New terminal…',
  },
  'pt-BR': {
    create: 'criar adicionar create add',
    settings: 'Abrir Configurações',
    newDesk: 'Novo Desk',
    newNote: 'Nova nota',
    newFolder: 'Nova pasta',
    newFile: 'Novo arquivo',
    newCanvas: 'Nova página do canvas',
    addShortcut: 'Adicionar atalho em…',
    shortcut: 'atalho link symlink alias',
    desks: 'Mostrar Desks e Agentes',
    servers: 'Mostrar servidores',
    terminals: 'Mostrar terminais',
    newTerminal: 'Novo terminal…',
  },
})

/**
 * The title is a key into the messages and not a text, so it can be looked up in the language of
 * the moment.
 */
type Creation = [
  id: string,
  title: keyof ReturnType<typeof commandMessages>,
  create: (sidebar: DeskSidebar) => unknown,
]
/** What people make in their Desks. */
const CREATIONS: Creation[] = [
  ['new-work', 'newDesk', (sidebar) => sidebar.newWork()],
  ['new-page', 'newNote', (sidebar) => sidebar.newContent('page')],
  ['new-folder', 'newFolder', (sidebar) => sidebar.newContent('folder')],
  ['new-file', 'newFile', (sidebar) => sidebar.newContent('file')],
  ['new-canvas', 'newCanvas', (sidebar) => sidebar.newCanvas()],
]

export interface CommandOwners {
  content: ContentNavigation
  newSession: NewSession
  regions: Regions
  settings: SettingsState
  shortcuts: Shortcuts
}

/**
 * Has to be called where an effect scope is active, such as a component's setup, so that the
 * watcher below ends with it.
 */
export function offerCommands(owners: CommandOwners): void {
  const { content, newSession, regions, settings, shortcuts } = owners
  const texts = useMessages(commandMessages)

  /** Acts on the Desk's sidebar once the person sees it. */
  async function inDesks(act: (sidebar: DeskSidebar) => unknown): Promise<void> {
    // The sidebar may only be drawn because of this call, and then its region is filled with the
    // next update. Hence the wait before it is read; if there is still none, nothing is done.
    regions.activities?.openWorkspace()
    await nextTick()
    if (regions.deskSidebar) await act(regions.deskSidebar)
  }

  // Given as a function, so the list can be worked out anew: 'add-shortcut' is in it only while
  // shortcuts.isOffered holds.
  useCoreCommands(() => [
    {
      id: 'settings',
      title: () => texts.value.settings,
      keybinding: 'Mod+,',
      run: () => settings.open(),
    },
    ...CREATIONS.map(([id, title, create]): CoreCommand => ({
      id,
      title: () => texts.value[title],
      keywords: () => texts.value.create,
      run: () => inDesks(create),
    })),
    ...(shortcuts.isOffered
      ? [
          {
            id: 'add-shortcut',
            title: () => texts.value.addShortcut,
            keywords: () => texts.value.shortcut,
            run: shortcuts.ask,
          },
        ]
      : []),
    {
      id: 'desks',
      title: () => texts.value.desks,
      // The region is read when the command runs. While there is none, the command does nothing.
      run: () => regions.activities?.openWorkspace(),
    },
    {
      id: 'environments',
      title: () => texts.value.servers,
      run: () => regions.activities?.openEnvironments(),
    },
    {
      id: 'new-terminal',
      title: () => texts.value.newTerminal,
      keywords: () => texts.value.create,
      run: () => newSession.ask({ kind: 'terminal' }),
    },
    {
      id: 'terminals',
      title: () => texts.value.terminals,
      run: () => regions.activities?.openTerminals(),
    },
  ])

  // A name that is asked for anywhere is typed in the sidebar, so the item's row has to be in sight.
  watch(
    () => content.renamingResource,
    async (resource) => {
      // Nothing to do when the renaming has ended, when it is about a Desk itself, or when a
      // surface is named for it. The watcher runs at once and not with the next update, so
      // renamingSurface has to be set before renamingResource, or the sidebar would open all the
      // same.
      if (!resource || resource.kind === 'work' || content.renamingSurface !== undefined) return
      const desk = content.works.find(({ id }) => id === resource.workId)
      if (!desk) return
      // Choosing the Desk is not waited for, so the sidebar comes up meanwhile; it is told by id
      // which Desk to reveal, and does not depend on the choice being done.
      if (desk.id !== content.selectedWorkId) void content.chooseWork(desk)
      await inDesks((sidebar) => sidebar.revealWork(desk.id))
    },
    { flush: 'sync' },
  )
}
