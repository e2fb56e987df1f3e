/**
 * Requests that bring something before the person's eyes. A plugin from elsewhere that never stopped with
 * them would slow the window down, and keep the person from turning it off.
 */
import type { PluginServices } from '../manager/services.ts'
import type { PluginViews } from '../manager/views.ts'
import type { AskingPlugin } from './asking.ts'

const METHODS: readonly string[] = [
  'views.open',
  'works.open',
  'tasks.openWork',
  'calendar.openNote',
  'relations.open',
  'comments.show',
  'comments.openContent',
]

/** So many in so many milliseconds. */
const MOST = 10
const PERIOD = 10_000

export function checkShowing({ session, isCore }: AskingPlugin, method: string): void {
  if (isCore || !METHODS.includes(method)) return
  const { shown } = session
  const now = performance.now()
  if (shown.length === MOST && now - (shown[0] ?? 0) < PERIOD) {
    throw new Error('Plugins show up to ten things in ten seconds.')
  }
  session.shown = [...shown, now].slice(-MOST)
}

/** Each view takes a process of its own. */
const MOST_VIEWS = 32

/** `key` names one of several tabs of the view. */
export function checkNewView(
  { entry, session, isCore }: AskingPlugin,
  views: PluginViews,
  { isInSettings }: PluginServices,
  viewId: string,
  key?: string,
): void {
  if (isCore) return
  const shown = views.of(session)
  const isShown = shown.some((one) => one.view === viewId && one.key === key)
  if (!isShown && shown.length >= MOST_VIEWS) {
    throw new Error('Close a view of this plugin before opening another.')
  }
  // They may be turning it off. It may show itself once as it starts, and else only when it is asked.
  const pages = entry.manifest.contributes.settings ?? []
  const isAsked =
    session.shown.length === 1 ||
    session.commands > 0 ||
    shown.some(({ view }) => pages.some((page) => page.view === view))
  if (isInSettings?.() && !isAsked) throw new Error('The person is in Settings.')
}
