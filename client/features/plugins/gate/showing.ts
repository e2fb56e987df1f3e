/**
 * Requests that bring something before the person's eyes. A plugin from elsewhere that never stopped with
 * them would slow the window down, and keep the person from turning it off.
 */
import { fieldsOf } from '@zarvo/basics/json'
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

/**
 * So many in so many milliseconds: more while the person is at it, and may go through a list. Dialogs
 * stand in their way.
 */
const MOST = { asked: 60, alone: 10 }
const PERIOD = 10_000

export function checkShowing(
  { entry, session, isCore }: AskingPlugin,
  method: string,
  [shown]: unknown[],
): void {
  if (isCore || !METHODS.includes(method)) return
  const isDialog = entry.manifest.contributes.views.some(
    ({ id, presentation }) => id === shown && presentation === 'dialog',
  )
  const now = performance.now()
  const lately = session.shown.filter((time) => now - time < PERIOD).length
  const { isActive } = fieldsOf(navigator.userActivation)
  if (lately >= (isActive && !isDialog ? MOST.asked : MOST.alone)) {
    throw new Error('This plugin shows too much at once.')
  }
  session.shown = [...session.shown, now].slice(-MOST.asked)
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
    performance.now() - session.askedAt < PERIOD ||
    shown.some(({ view }) => pages.some((page) => page.view === view))
  if (isInSettings?.() && !isAsked) throw new Error('The person is in Settings.')
}
