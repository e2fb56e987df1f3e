/** The record of preferences, and which values each of its fields takes. */
import { isOneOf } from '@zarvo/basics/values'
import { isSupportedLocale, type Locale } from '@zarvo/ui/messages'

/** In CSS pixels; texts, as the selects and the storage have them. */
export const interfaceFontSizes = ['11', '12', '13', '14', '16', '18', '20'] as const

/** Under the open Desk's row in the list, beside the list, or in the list's place. */
export const deskSidebarPlacements = ['nested', 'beside', 'stacked'] as const

interface WidthRange {
  min: number
  max: number
}
export const sidebarWidthRange: WidthRange = { min: 180, max: 560 }
export const mainbarWidthRange: WidthRange = { min: 200, max: 560 }

export interface ClientPreferences {
  fontSize: (typeof interfaceFontSizes)[number]
  /** The sidebar of the activity bar. */
  sidebarOpen: boolean
  sidebarWidth: number
  deskSidebarPlacement: (typeof deskSidebarPlacements)[number]
  /** The column of Desk cards. */
  mainbarOpen: boolean
  mainbarWidth: number
  contextualOpen: boolean
  contextualSidebarOpen: boolean
  contextualSidebarWidth: number
  terminalScreenReader: boolean
  /** The interface language, or the device's. */
  language: Locale | 'system'
}

export const defaultClientPreferences: Readonly<ClientPreferences> = {
  fontSize: '12',
  sidebarOpen: true,
  sidebarWidth: 232,
  deskSidebarPlacement: 'nested',
  mainbarOpen: true,
  mainbarWidth: 280,
  contextualOpen: true,
  contextualSidebarOpen: false,
  contextualSidebarWidth: 300,
  terminalScreenReader: false,
  language: 'system',
}

type Check = (value: unknown) => boolean

const isFlag: Check = (value) => typeof value === 'boolean'
const isWithin =
  ({ min, max }: WidthRange): Check =>
  (value) =>
    typeof value === 'number' && value >= min && value <= max

const checks: Readonly<Record<keyof ClientPreferences, Check>> = {
  fontSize: (value) => isOneOf(interfaceFontSizes, value),
  sidebarOpen: isFlag,
  sidebarWidth: isWithin(sidebarWidthRange),
  deskSidebarPlacement: (value) => isOneOf(deskSidebarPlacements, value),
  mainbarOpen: isFlag,
  mainbarWidth: isWithin(mainbarWidthRange),
  contextualOpen: isFlag,
  contextualSidebarOpen: isFlag,
  contextualSidebarWidth: isWithin(sidebarWidthRange),
  terminalScreenReader: isFlag,
  language: (value) => value === 'system' || isSupportedLocale(value),
}

export const isAccepted = ([key, value]: [string, unknown]): boolean =>
  Object.hasOwn(checks, key) && checks[key as keyof ClientPreferences](value)

/** The fields of any value that are preferences and have a value that they take. */
export function acceptedPreferences(value: unknown): Partial<ClientPreferences> {
  if (typeof value !== 'object' || value === null) return {}
  return Object.fromEntries(Object.entries(value).filter(isAccepted))
}
