/** The window's plugins, which start behind its first screen, and the theme that the person chose. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import { executionCause } from '@zarvo/contracts/daemon/execution-cause'
import { useCommandsStore } from '@zarvo/features/commands'
import { type ContentNavigation, useWebLinkSavesStore } from '@zarvo/features/content'
import {
  type BuiltinPlugin,
  DaemonPluginStorage,
  PluginManager,
  pluginManagerKey,
  pluginRuntimes,
  type PluginServices,
  registrationOf,
  usePluginKeybindings,
} from '@zarvo/features/plugins'
import { useAppearanceStore } from '@zarvo/modules/appearance'
import { clientPluginBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage, useErrorsStore } from '@zarvo/modules/errors'
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { rememberAppearance } from '@zarvo/modules/startup'
import { sync as syncTitleBar } from '@zarvo/modules/title-bar'
import { useUsageStore } from '@zarvo/modules/usage'
import { useMessages, useTranslated } from '@zarvo/ui/messages'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { applyTheme } from '@zarvo/ui/theme'
import { onMounted, onScopeDispose, provide, watch } from 'vue'
import { shellMessages } from '../messages.ts'
import type { ChooseDesk } from './choose-desk.ts'
import { groupedNotices } from './plugin-notices.ts'
import type { Start } from './start.ts'

/**
 * The plugins that ship with Zarvo, in the order in which they are registered. Those that are still to
 * come are here too, so that no package takes their names; one that is there has a `load`, such as
 * `() => import('@zarvo/plugins/tasks')`.
 */
const CORE_PLUGINS: BuiltinPlugin[] = [
  { id: 'zarvo.agent' },
  { id: 'zarvo.tasks' },
  { id: 'zarvo.bases' },
  { id: 'zarvo.calendar' },
  { id: 'zarvo.search' },
  { id: 'zarvo.commands' },
  { id: 'zarvo.agent-browser' },
  { id: 'zarvo.links' },
  { id: 'zarvo.comments' },
  { id: 'zarvo.inbox' },
  { id: 'zarvo.github', startsOff: true },
  { id: 'zarvo.linear', startsOff: true },
  { id: 'zarvo.corvanex', startsOff: true },
  { id: 'zarvo.file-viewers' },
  { id: 'zarvo.browser' },
  { id: 'zarvo.telemetry' },
  { id: 'zarvo.import' },
  { id: 'zarvo.meetings' },
]

/**
 * How long the window has the machine for itself once it shows, in milliseconds. Each plugin takes a
 * process, and all of them together would hold up the first thing that the person does. A plugin whose
 * view the person opens starts at once.
 */
const HEAD_START = 1000

/**
 * What other windows save is taken over at once, and from then on so many milliseconds after the last
 * time: a plugin may save something with every letter, and all that is installed is read each time.
 */
const SYNC_PAUSE = 2000

export function createPlugins(
  start: Start,
  content: ContentNavigation,
  chooseDesk: ChooseDesk,
  /** What else the window does for plugins. */
  offered: Partial<PluginServices>,
): PluginManager {
  const usage = useUsageStore()
  const errors = useErrorsStore()
  const preferences = useClientPreferencesStore()
  const messages = useMessages(shellMessages)
  const translated = useTranslated()
  const storage = new DaemonPluginStorage(clientPluginBridge())

  const report = (message: string, tone?: 'neutral') =>
    errors.report(message, { source: messages.value.plugins.source, tone })
  const services: PluginServices = {
    applyTheme: themeApplier(),
    recordUsage: usage.record,
    notify: groupedNotices((message) => report(message, 'neutral'), errors.dismiss),
    coreCommands: useCommandsStore(),
    saveWebLink: useWebLinkSavesStore().ask,
    async previewWebLink(url) {
      const { cloud } = await import('@zarvo/modules/cloud')
      const preview = await cloud.webLinkPreview(url)
      return preview ? { ...preview } : undefined
    },
    ...offered,
    ...deskServices(content, chooseDesk),
  }
  const workerSource = async () => (await import('virtual:plugin-worker')).default
  const core = CORE_PLUGINS.map(({ id }) => id)
  const manager = new PluginManager(storage, pluginRuntimes(workerSource), services, core)
  const register = registrationOf(CORE_PLUGINS, manager, storage)
  provide(pluginManagerKey, manager)
  usePluginKeybindings(manager, report)

  /** The window goes on without what its storage did not give. */
  async function unlessAway(work: Promise<void>) {
    const key = 'plugin-storage'
    const { source, storageFailed } = messages.value.plugins
    try {
      await work
      errors.clear(key)
    } catch (failure) {
      // The window itself says when nothing can be reached, and how it can again.
      const cause = executionCause(failure)
      if (cause === 'bridge-unavailable' || cause === 'unauthorized') return
      errors.report(storageFailed(translated(errorMessage(failure))), { source, key })
    }
  }

  async function startBehind() {
    usage.settle(manager.observesUsage())
    await start.shown
    setTimeout(() => manager.start(), HEAD_START)
  }

  const takeOver = spaced(SYNC_PAUSE, () => unlessAway(manager.sync().then(register)))
  onScopeDispose(storage.subscribe(takeOver))
  watch(() => preferences.locale, manager.setLocale, { immediate: true })
  onMounted(() => {
    const loaded = unlessAway(manager.initialize().then(register))
    start.track(messages.value.plugins.loading, loaded)
    void loaded.then(startBehind)
  })
  onScopeDispose(() => void manager.dispose())

  // What changed while nobody looked may not have been told.
  onScopeDispose(onPageSeen(() => storage.invalidate()))
  return manager
}

/** What plugins may know of the person's Desks. Their General Desk comes first, then their others. */
function deskServices(
  content: ContentNavigation,
  choose: ChooseDesk,
): Pick<PluginServices, 'selection' | 'works' | 'openWork'> {
  const isPersonal = ({ homeStoreId }: WorkResource) => homeStoreId === content.home?.storeId
  return {
    selection: () => content.work && { id: content.work.id, title: content.work.title },
    works: () => {
      const order = content.inboxFirst(
        (one: WorkResource, other) => Number(isPersonal(other)) - Number(isPersonal(one)),
      )
      return content.activeWorks.toSorted(order).map((work) => ({
        id: work.id,
        title: content.resourceTitle(work.id) ?? work.title,
        personal: isPersonal(work),
        ...(work.icon && { icon: work.icon }),
      }))
    },
    openWork: (id) => {
      const work = content.activeWorks.find((offered) => offered.id === id)
      return work && choose(work)
    },
  }
}

/** Does something at once, and once more after a pause for all who asked for it meanwhile. */
function spaced(pause: number, work: () => Promise<void>): () => void {
  let isBusy = false
  let isAsked = false
  async function run() {
    isBusy = true
    while (isAsked) {
      isAsked = false
      await work()
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
    isBusy = false
  }
  return () => {
    isAsked = true
    if (!isBusy) void run()
  }
}

/** Everything that has colours of its own follows the theme: the next boot screen and the title bar too. */
function themeApplier(): PluginServices['applyTheme'] {
  const appearance = useAppearanceStore()
  let restore = () => {}
  return (theme) => {
    restore()
    restore = theme ? applyTheme(theme) : () => {}
    appearance.setColorScheme(theme?.colorScheme ?? 'light')
    rememberAppearance()
    syncTitleBar()
  }
}
