/**
 * Everything that may be reported about how the application is used. No event carries what a person
 * wrote, a title or a file's name: only flags, bounded counts, words of closed sets and short ids.
 */
import { jsonObject } from '@zarvo/basics/json'
import { isOneOf, isWhole } from '@zarvo/basics/values'

type Form<Value> = (value: unknown) => value is Value

const flag: Form<boolean> = (value) => typeof value === 'boolean'
const id: Form<string> = (value): value is string =>
  typeof value === 'string' && /^[a-z0-9][a-z0-9._-]{0,63}$/.test(value)
const upTo =
  (most: number): Form<number> =>
  (value) =>
    isWhole(value, 0, most)
const oneOf =
  <const Word extends string>(...words: Word[]): Form<Word> =>
  (value) =>
    isOneOf(words, value)

/** Every event with the properties that it may carry; each of them may be left out. */
export const USAGE_EVENTS = {
  app_opened: {},
  work_created: {},
  page_created: {},
  canvas_created: {},
  folder_created: {},
  file_added: { kind: oneOf('image', 'pdf', 'spreadsheet', 'text', 'other'), files: upTo(1000) },
  /** `harness` is the program behind an integration that drives several; `chat` is no terminal. */
  agent_session_started: { provider: id, harness: id, chat: flag },
  terminal_opened: {},
  task_created: { recurring: flag },
  task_status_changed: {},
  calendar_event_created: {},
  base_created: {},
  ruzavure_created: { fields: upTo(64) },
  record_created: { source: oneOf('plus-ruzavure', 'base', 'agent') },
  view_created: { layout: oneOf('table', 'board', 'list') },
  /** Plugins that did not come with the application are all "third-party". */
  plugin_installed: { plugin: id },
  plugin_enabled: { plugin: id },
  plugin_disabled: { plugin: id },
  settings_opened: { section: id },
  theme_changed: { color_scheme: oneOf('light', 'dark') },
  signed_in: {},
  signed_out: {},
} as const satisfies Record<string, Record<string, Form<unknown>>>

type Catalog = typeof USAGE_EVENTS
export type UsageEventName = keyof Catalog

export type UsageProperties<Name extends UsageEventName> = {
  [Property in keyof Catalog[Name]]?: Catalog[Name][Property] extends Form<infer Value>
    ? Value
    : never
}

export type CheckedUsageEvent = {
  [Name in UsageEventName]: { name: Name; properties: UsageProperties<Name> }
}[UsageEventName]

/** The event as it may be recorded. Fails with a sentence when the catalog has no such event. */
export function usageEvent(name: unknown, properties: unknown = {}): CheckedUsageEvent {
  if (typeof name !== 'string' || !Object.hasOwn(USAGE_EVENTS, name)) {
    throw new Error('Unknown usage event.')
  }
  if (!jsonObject(properties)) throw new Error('Usage properties must be an object.')
  const forms: Record<string, Form<unknown>> = USAGE_EVENTS[name as UsageEventName]
  for (const [key, value] of Object.entries(properties)) {
    const fits = Object.hasOwn(forms, key) ? forms[key] : undefined
    if (!fits) throw new Error(`${name} has no property ${key}.`)
    if (!fits(value)) throw new Error(`${name}.${key} is out of range.`)
  }
  return { name, properties: { ...properties } } as CheckedUsageEvent
}
