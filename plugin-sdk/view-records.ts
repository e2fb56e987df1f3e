/**
 * What plugins and their views say about how a view shows. Each check answers a copy, or fails with a
 * sentence for the plugin's author. Only the application's own plugins (`isCore`) have no size limits.
 */
import { cutText, hasUnits } from '@zarvo/basics/text'
import { type JsonObject, jsonObject, jsonObjects, onlyKeys } from '@zarvo/basics/json'
import { isOneOf, within } from '@zarvo/basics/values'
import { jsonValue } from './json-value.ts'
import { checkIcon, ensure, keys, localId, plainText } from './manifest/rules.ts'
import type { IconPath } from './manifest/types.ts'
import { pluginInstanceKey } from './panels.ts'

export const VIEW_STATE_BYTES = 4096

/** One of several tabs that the same view has at a time. */
export interface ViewInstanceOptions {
  key: string
  title: string
  state: unknown
}

const LONGEST_KEY = 80
const LONGEST_TITLE = 120

/** The tab in which a view shows one item, whose title may be longer than a tab's. */
export function itemInstance(
  viewId: string,
  { id, title }: { id: string; title: string },
  state: object,
): ViewInstanceOptions {
  const key = `${viewId}-${id}`.slice(0, LONGEST_KEY)
  return { key, title: cutText(title, LONGEST_TITLE), state }
}

export function pluginViewTitle(value: unknown): value is string {
  return plainText(value, LONGEST_TITLE)
}

export function pluginViewInstance(value: unknown, isCore = false): ViewInstanceOptions {
  ensure(
    jsonObject(value) &&
      onlyKeys(value, ['key', 'title', 'state']) &&
      pluginInstanceKey(value.key) &&
      pluginViewTitle(value.title),
    'Invalid plugin view instance.',
  )
  const { key, title, state = null } = value
  return {
    key,
    title,
    state: jsonValue(state, isCore ? Infinity : VIEW_STATE_BYTES),
  } as ViewInstanceOptions
}

/** A button in the heading of a view. */
export interface HeaderAction {
  id: string
  title: string
  icon: IconPath
  /** The button is a toggle in this state. */
  pressed?: boolean
  active?: true
  disabled?: true
  popup?: 'menu' | 'dialog'
}

const isFlag = (value: unknown) => value === undefined || typeof value === 'boolean'
/** A field that is kept only when it says something. */
const ifTrue = (name: string, value: unknown) => (value === true ? { [name]: true } : {})
const ifGiven = (name: string, value: unknown) => (value ? { [name]: value } : {})

const iconOf = ({ icon }: JsonObject) => ({ path: (icon as IconPath).path })

export function pluginHeaderActions(value: unknown): HeaderAction[] {
  ensure(Array.isArray(value) && value.length <= 6, 'A view heading supports up to six actions.')
  const taken = new Set<unknown>()
  return [...value].map((action: unknown) => {
    const invalid = 'Invalid or duplicate heading action.'
    checkAction(action, { taken, title: 80, invalid })
    ensure(jsonObject(action.icon), invalid)
    keys(action, ['id', 'title', 'icon', 'pressed', 'active', 'disabled', 'popup'])
    checkIcon(action.icon, invalid)
    const { id, title, pressed, active, disabled, popup } = action
    ensure(
      [pressed, active, disabled].every(isFlag) && isOneOf([undefined, 'menu', 'dialog'], popup),
      'Invalid heading action state.',
    )
    return {
      id,
      title,
      icon: iconOf(action),
      ...(pressed !== undefined && { pressed }),
      ...ifTrue('active', active),
      ...ifTrue('disabled', disabled),
      ...ifGiven('popup', popup),
    } as HeaderAction
  })
}

function checkAction(
  action: unknown,
  { taken, title, invalid }: { taken: Set<unknown>; title: number; invalid: string },
): asserts action is JsonObject {
  ensure(
    jsonObject(action) &&
      localId(action.id) &&
      !taken.has(action.id) &&
      plainText(action.title, title),
    invalid,
  )
  taken.add(action.id)
}

/** A button that floats over a note's dock, or stands on its card. */
export interface DockAction {
  id: string
  title: string
  icon?: IconPath
  /** A logo, as a picture that is its own address. */
  image?: string
  pending?: true
}

/** What a dock offers to the other docks of its note. */
export interface DockCard {
  title: string
  note?: string
  icon?: IconPath
  summary?: string
  document?: { version: 1; editorState: string }
  writing?: true
  error?: string
  actions?: DockAction[]
}

export interface PluginDockState {
  height: number
  width?: number
  expanded: boolean
  hidden?: true
  actions?: DockAction[]
  card?: DockCard
}

const MOST_DOCK_ACTIONS = 2
const LOGO_UNITS = 16_384
const DOCUMENT_UNITS = 262_144

export function pluginDockState(value: unknown, isCore = false): PluginDockState {
  ensure(jsonObject(value), 'Invalid note dock state.')
  keys(value, ['height', 'width', 'expanded', 'hidden', 'actions', 'card'])
  const { height, width, expanded, hidden, actions = [], card } = value
  ensure(
    within(height, 32, 120) &&
      (width === undefined || within(width, 40, 480)) &&
      typeof expanded === 'boolean' &&
      isFlag(hidden),
    'Invalid note dock size.',
  )
  const taken = new Set<unknown>()
  const floating = dockActions(actions, taken, {
    many: 'A note dock floats up to two actions.',
    invalid: 'Invalid or duplicate note dock action.',
    icon: 'Invalid note dock action icon.',
    keys: ['id', 'title', 'icon', 'image', 'pending'],
  })
  for (const { image, pending } of jsonObjects(actions)) {
    ensure(image === undefined || isLogo(image, isCore), 'Invalid note dock action image.')
    ensure(isFlag(pending), 'Invalid note dock action state.')
  }
  return {
    height,
    ...(width !== undefined && { width }),
    expanded,
    ...ifTrue('hidden', hidden),
    ...(floating.length > 0 && { actions: floating }),
    ...(card !== undefined && { card: pluginDockCard(card, taken, isCore) }),
  }
}

function isLogo(value: unknown, isCore: boolean): boolean {
  return (
    hasUnits(value, 1, isCore ? Infinity : LOGO_UNITS) &&
    /^data:image\/(?:svg\+xml,|svg\+xml;base64,|png;base64,)/.test(value)
  )
}

function pluginDockCard(value: unknown, taken: Set<unknown>, isCore: boolean): DockCard {
  const invalid = 'Invalid note dock card.'
  ensure(jsonObject(value), invalid)
  keys(value, ['title', 'note', 'icon', 'summary', 'document', 'writing', 'error', 'actions'])
  const { title, note, icon, summary, document, writing, error, actions = [] } = value
  ensure(
    plainText(title, 40) &&
      (note === undefined || plainText(note, 60)) &&
      [summary, error].every((text) => text === undefined || hasUnits(text, 0, 400)) &&
      isFlag(writing) &&
      (document === undefined || isDocument(document, isCore)),
    invalid,
  )
  if (icon !== undefined) checkIcon(icon, 'Invalid note dock card icon.')
  const offered = dockActions(actions, taken, {
    many: 'A note dock card has up to two actions.',
    invalid: 'Invalid or duplicate note dock card action.',
    icon: 'Invalid note dock card action icon.',
    keys: ['id', 'title', 'icon'],
  })
  return {
    title,
    ...ifGiven('note', note),
    ...(icon !== undefined && { icon: iconOf(value) }),
    ...ifGiven('summary', summary),
    ...(jsonObject(document) && {
      document: { version: 1, editorState: String(document.editorState) },
    }),
    ...ifTrue('writing', writing),
    ...ifGiven('error', error),
    ...(offered.length > 0 && { actions: offered }),
  }
}

function isDocument(value: unknown, isCore: boolean): boolean {
  return (
    jsonObject(value) &&
    Object.keys(value).length === 2 &&
    value.version === 1 &&
    hasUnits(value.editorState, 0, isCore ? Infinity : DOCUMENT_UNITS)
  )
}

interface DockActionWords {
  many: string
  invalid: string
  icon: string
  keys: string[]
}

/** The ids are one set for everything on a dock, since a click is told by its id alone. */
function dockActions(value: unknown, taken: Set<unknown>, words: DockActionWords): DockAction[] {
  ensure(Array.isArray(value) && value.length <= MOST_DOCK_ACTIONS, words.many)
  return [...value].map((action: unknown) => {
    checkAction(action, { taken, title: 40, invalid: words.invalid })
    const { id, title, icon, image, pending } = keys(action, words.keys)
    if (icon !== undefined) checkIcon(icon, words.icon)
    return {
      id,
      title,
      ...(icon !== undefined && { icon: iconOf(action) }),
      ...ifGiven('image', image),
      ...ifTrue('pending', pending),
    } as DockAction
  })
}

/** How high a section of a note wants to be; at 0 it is out of sight. */
export function pluginSectionState(value: unknown): { height: number } {
  ensure(jsonObject(value), 'Invalid note section state.')
  const { height } = keys(value, ['height'])
  ensure(within(height, 0, 1200), 'Invalid note section height.')
  return { height: Math.round(height) }
}
