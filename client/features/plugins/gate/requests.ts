/** The requests of plugins that the window answers by itself. */
import { hasUnits } from '@zarvo/basics/text'
import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { Queue } from '@zarvo/basics/queue'
import { isWhole } from '@zarvo/basics/values'
import { pluginStorageKey } from '@zarvo/contracts/daemon/plugin-storage-request'
import { agentPreferences, changeAgentPreferences } from '@zarvo/plugin-sdk/agent-preferences'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { pluginInstanceKey } from '@zarvo/plugin-sdk/panels'
import type { Permission } from '@zarvo/plugin-sdk/permissions'
import {
  pluginViewInstance,
  pluginViewTitle,
  type ViewInstanceOptions,
} from '@zarvo/plugin-sdk/view-records'
import { type PluginEntry, viewOf } from '../manager/entry.ts'
import type { PluginServices } from '../manager/services.ts'
import type { DaemonPluginStorage } from '../manager/storage.ts'
import type { PluginViews } from '../manager/views.ts'
import { type AskingPlugin, bytesFor, checkPermission } from './asking.ts'
import { askBroker, familyOf } from './families.ts'
import { checkNewView, checkShowing } from './showing.ts'
import { namedWorks, worksPage } from './works.ts'

/** What the window's manager does for the gate. */
export interface Gate {
  /**
   * Several of its members are optional: an answer below either calls them with `?.` and settles
   * for nothing, or tests for them and throws a sentence saying that the feature is unavailable.
   */
  services: PluginServices
  storage: DaemonPluginStorage
  views: PluginViews
  localized(manifest: PluginManifest): PluginManifest
  /** Something that the window shows of the plugin is not as it was. */
  changed(): void
  present(entry: PluginEntry, viewId: string, instance?: ViewInstanceOptions): unknown
  /** Lists and runs commands of the window and of all plugins. */
  commandRequest(method: string, args: unknown[]): Promise<unknown>
}

/**
 * `counts` and `fits` decide whether a call is this request at all. A call that they turn down
 * goes on to the brokered families, so neither is the place for a helpful error; `answer` throws
 * those.
 */
interface OwnRequest {
  /** With how many arguments it may come; another number is another request. */
  counts: readonly number[]
  /**
   * Left out where a plugin only touches its own views and badges, which need no permission.
   */
  permission?: Permission
  fits?(args: unknown[]): boolean
  /**
   * May return a value or a promise. `undefined` reaches the plugin as null, and whatever it
   * throws fails the request.
   */
  answer(plugin: AskingPlugin, args: unknown[], gate: Gate): unknown
}

const isAddress = (value: unknown): value is string =>
  hasUnits(value, 1, 8192) && /^https?:\/\//i.test(value)

/** Changes of all plugins, one after another: each is made to what the one before has saved. */
const preferenceChanges = new Queue()
/**
 * The first two arguments of the storage calls. They are the same whichever plugin asks, so all
 * plugins share one record, while `storage.get` below uses the asker's own id. `as const` keeps a
 * tuple, which TypeScript needs to spread it into parameters.
 */
const PREFERENCES = ['@zarvo/agents', 'preferences'] as const
const readPreferences = async ({ storage }: Gate) =>
  agentPreferences(await storage.get(...PREFERENCES))

const REQUESTS: Record<string, OwnRequest> = {
  'agents.preferences': {
    counts: [0],
    permission: 'agents',
    // Reads don't wait in the queue, so one that comes during a change may still see what was
    // saved before it.
    answer: (_plugin, _args, gate) => readPreferences(gate),
  },
  'agents.setPreferences': {
    counts: [1],
    permission: 'agents',
    answer: (_plugin, [change], gate) =>
      preferenceChanges.run(async () => {
        // The read must happen inside the queued work. If two plugins changed different fields at
        // once and both read first, the later write would drop the earlier change.
        const changed = changeAgentPreferences(await readPreferences(gate), change)
        await gate.storage.set(...PREFERENCES, changed)
        return changed
      }),
  },
  'selection.read': {
    counts: [0],
    permission: 'selection:read',
    // Null stands both for no selection and for a window that offers none.
    answer: (_plugin, _args, { services }) => ({ work: services.selection?.() ?? null }),
  },
  'works.list': {
    counts: [0, 1],
    permission: 'works:read',
    answer: (_plugin, [options], { services }) => worksPage(services.works?.() ?? [], options),
  },
  'works.get': {
    counts: [1],
    permission: 'works:read',
    answer: (_plugin, [ids], { services }) => namedWorks(services.works?.() ?? [], ids),
  },
  'works.open': {
    counts: [1],
    permission: 'works:read',
    answer: async (_plugin, [id], { services }) => {
      // The id is looked up among the offered Desks first, so a plugin can open only what the
      // window lists. An unknown id and a window that cannot open Desks give the same error.
      const work = services.works?.().find((offered) => offered.id === id)
      if (!work || !services.openWork) throw new Error('This Desk is unavailable.')
      await services.openWork(work.id)
    },
  },
  'webLinks.save': {
    counts: [1],
    permission: 'web-links',
    answer: (_plugin, [page], { services }) => {
      // A page of the wrong shape, or with a further key, becomes `{}`. Its missing `url` then
      // fails the check below, so one message covers every case.
      const { url, title } = jsonObject(page) && onlyKeys(page, ['url', 'title']) ? page : {}
      if (!isAddress(url) || !(title === undefined || hasUnits(title, 0, 1000))) {
        throw new Error('Save an http or https address, with an optional title.')
      }
      if (!services.saveWebLink) throw new Error('Save to Desk is unavailable here.')
      // A title that is missing or blank is left out: `'  '` trims to an empty string, and
      // spreading that adds no field.
      return services.saveWebLink({ url, ...(title?.trim() && { title }) })
    },
  },
  'webLinks.preview': {
    counts: [1],
    permission: 'web-links:preview',
    answer: async (_plugin, [url], { services }) => {
      if (!isAddress(url)) throw new Error('Preview an http or https address.')
      if (!services.previewWebLink) throw new Error('Previews are unavailable here.')
      const preview = await services.previewWebLink(url)
      if (!preview) return null
      const fields = ['title', 'description', 'provider', 'icon', 'thumbnail']
      // Only the named fields that hold something are passed on. The `url` in the answer is the
      // one asked for, not one from the preview.
      const given = fields.filter((name) => preview[name]).map((name) => [name, preview[name]])
      return { url, ...Object.fromEntries(given) }
    },
  },
  'storage.get': {
    counts: [1],
    permission: 'storage',
    // The id comes from the plugin's entry and never from its arguments, so it cannot name the
    // storage of another.
    answer: ({ entry, isCore }, [key], { storage }) =>
      storage.get(entry.manifest.id, storageKey(key), isCore),
  },
  'storage.set': {
    counts: [2],
    permission: 'storage',
    answer: async (plugin, [key, value], { storage }) => {
      const { entry, isCore } = plugin
      // The value is held to the plugin's byte limit before anything is written, so one that fails
      // leaves the stored value as it was.
      const kept = jsonValue(value, bytesFor(plugin))
      await storage.set(entry.manifest.id, storageKey(key), kept, isCore)
    },
  },
  'notifications.show': {
    counts: [1],
    permission: 'notifications',
    fits: ([message]) => hasUnits(message, 0, 500),
    answer: ({ entry }, [message], { services, localized }) =>
      services.notify(`${localized(entry.manifest).name}: ${message}`),
  },
  'views.setTitle': {
    counts: [3],
    fits: ([, title, instanceId]) => pluginViewTitle(title) && typeof instanceId === 'string',
    answer: async ({ entry, session }, [view, title, instanceId], { services, views }) => {
      // The key is looked up in the asking plugin's session. An instance without one has no keyed
      // tab to retitle.
      const key = views.keyOf(session, String(view), instanceId)
      if (key === undefined) {
        throw new Error('Only keyed plugin view instances can be retitled.')
      }
      await services.setViewTitle?.(entry.manifest.id, String(view), key, String(title))
    },
  },
  'views.setBadge': {
    counts: [2],
    answer: ({ entry, session }, [id, count], { changed }) => {
      const activity = entry.manifest.contributes.activities?.find((each) => each.id === id)
      if (!activity) throw new Error('Unknown activity.')
      if (!isWhole(count, 0)) throw new Error('A badge is a whole number of zero or more.')
      // A badge never set counts as 0. Setting 0 at first, or 3 after 3, therefore ends here and
      // the window is not told of a change.
      if (count === (session.badges.get(activity.id) ?? 0)) return
      session.badges.set(activity.id, count)
      changed()
    },
  },
  'views.setDockRuzavures': showOn('noteDocks', 'docks', 'Unknown note dock.'),
  'views.setSectionRuzavures': showOn('noteSections', 'sections', 'Unknown note section.'),
  'views.open': {
    counts: [1, 2],
    answer: async (plugin, [id, ...options], { present, services, views }) => {
      const { entry, isCore } = plugin
      const view = viewOf(entry, id)
      // With one argument `options` is empty and `instance` stays undefined, which opens the view
      // without a key.
      const [instance] = options.map((given) => pluginViewInstance(given, isCore))
      // Must come before `present`, as it throws when the plugin has too many views or may not
      // show one now.
      checkNewView(plugin, views, services, view, instance?.key)
      await present(entry, view, instance)
    },
  },
  'views.close': {
    counts: [1, 2],
    fits: ([, ...keys]) => keys.every(pluginInstanceKey),
    answer: async ({ entry }, [id, key], { services }) => {
      const view = viewOf(entry, id)
      const { views, activities = [], settings = [] } = entry.manifest.contributes
      // A view placed in an activity or a settings page has no tab of its own to close, and
      // neither has a dialog.
      const isHosted = [...activities, ...settings].some((place) => place.view === view)
      if (isHosted || views.some((each) => each.id === view && each.presentation === 'dialog')) {
        throw new Error('Only docked plugin views close their tabs.')
      }
      await services.closeView?.(entry.manifest.id, view, key as string | undefined)
    },
  },
  'views.postMessage': {
    counts: [2, 3],
    fits: ([, , instanceId]) => instanceId === undefined || typeof instanceId === 'string',
    answer: (plugin, [id, message, instanceId], { views }) => {
      const view = viewOf(plugin.entry, id)
      const copy = jsonValue(message, bytesFor(plugin))
      views.post(plugin.session, view, copy, instanceId as string | undefined)
    },
  },
}

/** Keeps the Ruzavures on whose records a dock or section shows, until the plugin stops. */
function showOn(
  family: 'noteDocks' | 'noteSections',
  kept: 'docks' | 'sections',
  unknown: string,
): OwnRequest {
  return {
    counts: [2],
    answer: ({ entry, session }, [id, ids], { changed }) => {
      const place = entry.manifest.contributes[family]?.find((each) => each.id === id)
      // An id that the manifest doesn't list gives undefined here, so it fails with the same
      // message as a place that shows on something else.
      if (place?.on !== 'ruzavures') throw new Error(unknown)
      // Replaces the earlier list instead of adding to it; an empty list leaves the place with no
      // Ruzavures.
      session[kept].set(place.id, ruzavureIds(ids))
      changed()
    },
  }
}

/** Answers a request of a running plugin, or fails with a sentence for its author. */
export async function answerRequest(
  gate: Gate,
  plugin: AskingPlugin,
  method: string,
  args: unknown[],
): Promise<unknown> {
  // Taken before the table, so an entry there whose name began with `commands.` would never be
  // reached.
  if (method.startsWith('commands.')) {
    checkPermission(plugin, 'commands')
    if (!plugin.isCore) throw new Error('Only plugins bundled with Zarvo can run other commands.')
    return gate.commandRequest(method, args)
  }
  // Comes before `answer` because, for plugins that aren't core, it adds this request to
  // `session.shown`. `checkNewView` reads a length of 1 there as the plugin's first showing. A
  // request that fails later has still been counted.
  checkShowing(plugin, method, args)
  // `hasOwn` keeps a method named `toString` or `constructor` from finding what every object
  // inherits.
  const request = Object.hasOwn(REQUESTS, method) ? REQUESTS[method] : undefined
  // An unknown method, a wrong count and unfit arguments all take this branch. A missing `fits`
  // gives undefined, which is not false, and so lets the call through.
  if (!request?.counts.includes(args.length) || request.fits?.(args) === false) {
    const family = familyOf(method)
    if (family) return askBroker(gate.services, plugin, family, method, args)
    throw new Error('Unsupported plugin API request.')
  }
  if (request.permission) checkPermission(plugin, request.permission)
  // Answers have no size limit, unlike what plugins send in.
  return jsonValue((await request.answer(plugin, args, gate)) ?? null, Infinity)
}

function storageKey(key: unknown): string {
  if (!pluginStorageKey(key)) throw new Error('Invalid plugin storage key.')
  return key
}

/**
 * The limit counts names before duplicates go: `['a', 'b', 'a']` counts as three and is kept as
 * `['a', 'b']`, in order of first mention.
 */
function ruzavureIds(value: unknown): string[] {
  if (!Array.isArray(value) || value.length > 16 || !value.every(pluginInstanceKey)) {
    throw new Error('Name up to sixteen Ruzavures.')
  }
  return [...new Set(value)]
}
