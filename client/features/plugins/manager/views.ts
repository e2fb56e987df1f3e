/** The plugins' views that stand in the window, and the way between each of them and its plugin. */
import { fieldsOf, jsonObject, plainCopy } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { parsePluginCard } from '@zarvo/contracts/daemon/primitives'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import type { PluginContributions, PluginView } from '@zarvo/plugin-sdk/manifest/types'
import { pluginInstanceKey } from '@zarvo/plugin-sdk/panels'
import { VIEW_STATE_BYTES } from '@zarvo/plugin-sdk/view-records'
import type { PluginViewInstance } from '@zarvo/plugin-sdk/worker-api'
import { type AskingPlugin, bytesFor } from '../gate/asking.ts'
import type { PluginSession } from './entry.ts'

/**
 * One place in the window where a plugin's view stands. It belongs to a single run of the plugin,
 * so a restarted plugin needs new connections.
 */
interface ViewConnection {
  view: string
  session: PluginSession
  instance: PluginViewInstance
  deliver(message: unknown): void
}

export interface ConnectedView {
  /** Hands a message of the view on to its plugin. */
  send(message: unknown): void
  /**
   * Takes the view out of the list and tells the plugin that it closed. A second call finds
   * nothing to delete and tells nothing.
   */
  dispose(): void
}

export class PluginViews {
  readonly #connections = new Set<ViewConnection>()
  /**
   * Counts up over all plugins and never back, so no two instances of this object share an id.
   */
  #lastNumber = 0

  connect(
    plugin: AskingPlugin,
    view: PluginView,
    context: unknown,
    deliver: (message: unknown) => void,
  ): ConnectedView {
    const { session } = plugin
    // The context is checked before anything is counted or registered, so a refused one throws and
    // leaves no connection behind.
    const instance = { id: '', context: viewContext(plugin, view, context) }
    instance.id = `view-${++this.#lastNumber}`
    const connection = { view: view.id, session, instance, deliver }
    this.#connections.add(connection)
    return {
      send: (message) => {
        // The view may still hold its handle after `drop` has removed the connection; its messages
        // then go nowhere.
        if (!session.alive || !this.#connections.has(connection)) return
        const copy = jsonValue(message, bytesFor(plugin))
        session.runtime?.send(view.id, copy, plainCopy(instance))
      },
      dispose: () => {
        const wasConnected = this.#connections.delete(connection)
        if (wasConnected && session.alive) session.runtime?.closeView(view.id, plainCopy(instance))
      },
    }
  }

  /** Hands a message of a plugin to all places where its view stands, or to one of them. */
  post(session: PluginSession, view: string, message: unknown, instanceId?: string): void {
    // `#of` gives a new array, so a `deliver` that connects or disposes a view does not disturb
    // this loop.
    for (const connection of this.#of(session, view)) {
      if (instanceId === undefined || connection.instance.id === instanceId) {
        connection.deliver(plainCopy(message))
      }
    }
  }

  /** The key of the tab in which an instance stands. */
  keyOf(session: PluginSession, view: string, instanceId: unknown): string | undefined {
    // Looked up among this run's own instances of the view, so an id that belongs to another
    // plugin gives undefined.
    return keyIn(this.#of(session, view).find(({ instance }) => instance.id === instanceId))
  }

  /** The plugin's views wherever they stand; of several tabs of one, also their keys. */
  of(session: PluginSession): { view: string; key: string | undefined }[] {
    return [...this.#connections].flatMap((one) =>
      one.session === session ? { view: one.view, key: keyIn(one) } : [],
    )
  }

  /** The run has ended. Its views see that for themselves, and connect to the next one. */
  drop(session: PluginSession): void {
    // A Set may lose entries while it is iterated. With the connection gone, a later `dispose` of
    // the handle sends no closing message.
    for (const connection of this.#connections) {
      if (connection.session === session) this.#connections.delete(connection)
    }
  }

  #of(session: PluginSession, view: string): ViewConnection[] {
    return [...this.#connections].filter((one) => one.session === session && one.view === view)
  }
}

/**
 * Only a context of kind 'instance' names a tab by key; a view that was opened for something else,
 * or for nothing, has none.
 */
function keyIn(connection: ViewConnection | undefined): string | undefined {
  const { kind, key } = fieldsOf(connection?.instance.context)
  return kind === 'instance' ? String(key) : undefined
}

/**
 * Both the id and the view have to fit: a contribution that the plugin declared for another of its
 * views does not count.
 */
const one = <Entry extends { id: string; view: string }>(
  entries: readonly Entry[] | undefined,
  id: unknown,
  { id: view }: PluginView,
) => entries?.find((entry) => entry.id === id && entry.view === view)

/** What a view is opened for, as far as its plugin may know; it must be one of the view's own places. */
function viewContext({ entry, isCore }: AskingPlugin, view: PluginView, given: unknown): unknown {
  if (given === undefined || given === null) return null
  const { contributes, id: pluginId } = entry.manifest
  const context = fieldsOf(given)
  const { kind, resourceId, workId } = context
  const check = (holds: boolean, sentence: string) => {
    if (!holds) throw new Error(sentence)
  }
  // Each case builds its result from named fields, so whatever else was in the given context does
  // not reach the plugin.
  switch (kind) {
    case 'instance': {
      const { key, state = null } = context
      if (!pluginInstanceKey(key)) throw new Error('Invalid plugin view instance.')
      return { kind, key, state: jsonValue(state, VIEW_STATE_BYTES) }
    }
    case 'file-viewer': {
      const { viewer } = context
      const { name, mediaType } = fieldsOf(context.file)
      // The name needs at least one unit, while the media type may be empty but has to be a
      // string.
      check(
        one(contributes.fileViewers, viewer, view) !== undefined &&
          hasUnits(name, 1, 255) &&
          hasUnits(mediaType, 0, 255),
        'Invalid plugin file viewer context.',
      )
      return { kind, viewer, file: { name, mediaType } }
    }
    case 'web-link': {
      const { viewer } = context
      const link = fieldsOf(context.link)
      const isLink = pluginInstanceKey(link.id) && pluginInstanceKey(link.workId)
      // Declaring a web link viewer is not enough: a plugin that is not core is refused here.
      check(
        isCore && one(contributes.webLinkViewers, viewer, view) !== undefined && isLink,
        'Invalid web link viewer context.',
      )
      return { kind, viewer, link: { id: link.id, workId: link.workId } }
    }
    case 'note-dock':
    case 'note-section': {
      // `place` is both the field that is read from the context and the one written to the result:
      // a 'note-dock' with dock 'a' becomes { kind, dock: 'a', resourceId, workId }.
      const [place, entries, invalid] =
        kind === 'note-dock'
          ? (['dock', contributes.noteDocks, 'Invalid note dock context.'] as const)
          : (['section', contributes.noteSections, 'Invalid note section context.'] as const)
      const id = context[place]
      check(
        one(entries, id, view) !== undefined &&
          pluginInstanceKey(resourceId) &&
          pluginInstanceKey(workId),
        invalid,
      )
      return { kind, [place]: id, resourceId, workId }
    }
    default:
      // Takes 'board-card' and 'file-preview', and also every unknown kind, which ends in an error
      // there.
      return previewContext(pluginId, contributes, view, context)
  }
}

function previewContext(
  pluginId: string,
  { cards }: PluginContributions,
  view: PluginView,
  { kind, cardId, target: given }: Record<string, unknown>,
): unknown {
  const target = parsePluginCard(jsonObject(given) ? given : undefined)
  // The target names its plugin itself, so one that names another plugin finds no card, even if
  // the renderer ids are the same.
  const card = target.pluginId === pluginId ? one(cards, target.renderer, view) : undefined
  if (card && kind === 'board-card' && pluginInstanceKey(cardId)) return { kind, cardId, target }
  // A file preview needs a card that allows it. A 'board-card' whose card id is invalid does not
  // slip in here, since its kind differs, and so it throws below.
  if (card?.filePreview && kind === 'file-preview') return { kind, target }
  throw new Error('Invalid plugin preview context.')
}
