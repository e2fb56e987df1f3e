/** The plugin's API, made of the table of its methods. */
import { fieldsOf, jsonObjects } from '@zarvo/basics/json'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import {
  type MentionSearch,
  PLUGIN_EVENTS,
  PLUGIN_METHODS,
  type PluginMethod,
  type PluginWorkerApi,
} from '@zarvo/plugin-sdk/worker-api'
import type { AgentEvents } from './agent-events.ts'
import type { Registrations } from './registrations.ts'
import { wholeAnswer } from './staged-answers.ts'

type Listener = (...news: unknown[]) => unknown

/** What stands behind the API. */
export interface Behind {
  manifest: PluginManifest
  registrations: Registrations
  agentEvents: AgentEvents
  /** By family and method, and for views also by the view. */
  listeners: Map<string, Set<Listener>>
  commands: Map<string, Listener>
  mentionSearches: Map<string, MentionSearch>
  locale(): string
  request(method: string, args: unknown[]): Promise<unknown>
}

const VIEW_METHODS = ['open', 'close', 'setTitle', 'postMessage']

/**
 * Builds the API in layers, where a later one wins by name: the methods of the table, which become
 * requests, then the events, then `own`, whose methods need more than a plain request.
 */
export function workerApi(behind: Behind): PluginWorkerApi {
  const { manifest, registrations, listeners, commands, mentionSearches, request } = behind
  const { contributes } = manifest

  // Adds a listener under a name and returns what `registrations` makes of its removal. `sentence`
  // is the error for anything that isn't a function.
  function listen(name: string, listener: unknown, sentence: string) {
    if (typeof listener !== 'function') throw new Error(sentence)
    const known = listeners.get(name) ?? new Set()
    listeners.set(name, known)
    // One function may listen twice.
    const entry: Listener = (...news) => (listener as Listener)(...news)
    known.add(entry)
    return registrations.add(() => known.delete(entry))
  }

  function checkView(id: unknown): void {
    if (!contributes.views.some((view) => view.id === id)) {
      throw new Error('Undeclared plugin view.')
    }
  }

  function asking(family: string, methods: Record<string, PluginMethod>) {
    const entries = Object.entries(methods).map(([name, method]) => {
      const send = async (given: unknown[]) => {
        const answer = await request(`${family}.${name}`, sentArguments(method, given))
        return method.rest ? wholeAnswer(answer, method.rest, request) : answer
      }
      const isOfView = family === 'views' && VIEW_METHODS.includes(name)
      // Not async, so an undeclared view throws at the call itself, before anything is sent. What
      // fails later, in preparing the arguments or in the request, rejects the promise.
      const call = (...given: unknown[]) => {
        if (isOfView) checkView(given[0])
        return send(given)
      }
      return [name, call]
    })
    return Object.fromEntries(entries)
  }

  const families: Record<string, Record<string, unknown>> = {}
  for (const [family, methods] of Object.entries(PLUGIN_METHODS))
    families[family] = asking(family, methods)
  for (const [family, events] of Object.entries(PLUGIN_EVENTS)) {
    for (const [name, sentence] of Object.entries(events)) {
      const add = (listener: unknown) => listen(`${family}.${name}`, listener, sentence)
      // Spread over what is there, since a family may have both methods and events.
      families[family] = { ...families[family], [name]: add }
    }
  }
  // The table has this family under a dotted name, which its requests keep. The plugin finds it
  // nested, as `daemon.folder`.
  const { 'daemon.folder': folder, ...api } = families

  const own = {
    daemon: { folder },
    agents: {
      async write(target: unknown, run: object, { onText }: { onText?: unknown } = {}) {
        if (onText === undefined) return request('agents.write', [target, run])
        if (typeof onText !== 'function') throw new Error('Expected a text listener.')
        // The run is followed before the request leaves, so its first piece of text already finds
        // a listener. `writeId` stands last, over any that the run brings, and the following stops
        // whether the request succeeds or fails.
        const { writeId, stop } = behind.agentEvents.follow(onText as (text: string) => void)
        return request('agents.write', [target, { ...run, writeId }]).finally(stop)
      },
    },
    commands: {
      register(id: string, handler: Listener) {
        // A command has to be declared in the manifest and has one handler at a time; its id is
        // free again once the registration is undone.
        const isDeclared = contributes.commands.some((command) => command.id === id)
        if (!isDeclared || commands.has(id) || typeof handler !== 'function') {
          throw new Error('Invalid or duplicate plugin command registration.')
        }
        commands.set(id, handler)
        return registrations.add(() => commands.delete(id))
      },
    },
    records: {
      provideMentions(type: string, search: MentionSearch) {
        const isSearched = jsonObjects(contributes.resources).some(
          (resource) =>
            resource.type === type &&
            resource.builtin === undefined &&
            typeof resource.mention === 'object',
        )
        if (!isSearched || typeof search !== 'function') {
          throw new Error(
            'Declare mention: { search: true } on this record type to search for mentions.',
          )
        }
        mentionSearches.set(type, search)
        // A second search for a type replaces the first. Undoing the first then does nothing,
        // because the map no longer holds it, and the newer one stays.
        return registrations.add(
          () => mentionSearches.get(type) === search && mentionSearches.delete(type),
        )
      },
    },
    views: {
      onMessage(id: string, listener: Listener) {
        checkView(id)
        // The id is part of the name, so each view has its own set: listeners of `views.onMessage
        // a` are apart from those of `views.onMessage b`.
        return listen(`views.onMessage ${id}`, listener, 'Expected a view listener.')
      },
      onClose(id: string, listener: Listener) {
        checkView(id)
        return listen(`views.onClose ${id}`, listener, 'Expected a view close listener.')
      },
    },
    subscriptions: {
      add(item: unknown) {
        const { dispose } = fieldsOf(item)
        if (typeof dispose !== 'function') throw new Error('Expected a disposable.')
        // `dispose` is read once, here, and later called on its item, so a method that uses `this`
        // works.
        return registrations.add(() => dispose.call(item))
      },
    },
    locale: { read: behind.locale },
  }
  // Merged family by family, so that `own` adds to the methods from the table instead of replacing
  // the whole family.
  for (const [family, methods] of Object.entries(own)) api[family] = { ...api[family], ...methods }
  return Object.freeze(api) as unknown as PluginWorkerApi
}

/** Some are always sent, so that the window can tell the calls apart by their number. */
function sentArguments({ always, optional, prepare }: PluginMethod, given: unknown[]): unknown[] {
  // With `always` 1 and `optional` 2, the call `('a', undefined, undefined)` sends `['a']`, `('a',
  // undefined, 3)` sends all three, and a call without arguments sends `[undefined]`. Whatever is
  // given beyond the third is dropped.
  const more = given.slice(always, always + optional)
  while (more.length > 0 && more.at(-1) === undefined) more.pop()
  const args = [...Array.from({ length: always }, (_, place) => given[place]), ...more]
  return prepare ? prepare(args) : args
}
