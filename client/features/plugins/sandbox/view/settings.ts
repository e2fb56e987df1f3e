/** What the window says about a view before it shows, as far as the view may have it. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import type { ViewPerson, ViewTheme } from '@zarvo/plugin-sdk/view-api'

export interface ViewSettings {
  channel: unknown
  core: boolean
  context: unknown
  theme: ViewTheme | null
  locale: string
  person: ViewPerson | null
  dictation: boolean
  dialog: boolean
  /** It lifts its frame over the screen while a sheet is open in it, or for whatever floats. */
  liftSheets: boolean
  liftPopups: boolean
  /** The keys that are the window's, also while the view has the focus. */
  shortcuts: string[]
}

const MOST_SHORTCUTS = 64

export const isLanguage = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9-]{1,64}$/.test(value)

const isChord = (value: unknown) =>
  typeof value === 'string' && /^Mod(?:\+Shift)?(?:\+Alt)?\+[A-Z0-9,]$/.test(value)

export function viewPerson(value: unknown): ViewPerson | null {
  const { name, firstName } = fieldsOf(value)
  return hasUnits(name, 0, 200) && hasUnits(firstName, 0, 200) ? { name, firstName } : null
}

export function viewSettings(message: JsonObject): ViewSettings {
  const { shortcuts, locale } = message
  return {
    channel: message.channel,
    core: message.core === true,
    context: message.context ?? null,
    theme: (message.theme ?? null) as ViewTheme | null,
    locale: isLanguage(locale) ? locale : 'en-US',
    person: viewPerson(message.person),
    dictation: message.dictation === true,
    dialog: message.dialog === true,
    liftSheets: message.liftSheets === true,
    liftPopups: message.liftPopups === true,
    shortcuts: Array.isArray(shortcuts) ? shortcuts.filter(isChord).slice(0, MOST_SHORTCUTS) : [],
  }
}
