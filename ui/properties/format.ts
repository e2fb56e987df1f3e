/** Property values of records and tasks as one line of text. */
import type { NumberFormat } from '@zarvo/contracts/daemon/content/ruzavures'
import type { TimedDate } from '@zarvo/contracts/daemon/content/task-dates'
import type { FieldValue } from '@zarvo/contracts/daemon/content/task-settings'
import { resolveLocale, type LocaleInput } from '../messages/index.ts'

export type PropertyFormat = NumberFormat

/** A local date and time with the zone that it is meant in. */
export type DateTimeValue = TimedDate

/** Text, a date, an address or an option; a number; a checkbox; several options; a date and time. */
export type PropertyValue = FieldValue

/** What formatting reads of a field's definition. */
export interface PropertyFormatField {
  options?: readonly { id: string; name: string }[]
  format?: PropertyFormat
}

export interface PropertyTexts {
  none: string
  yes: string
  no: string
}

export function formatPropertyValue(
  field: PropertyFormatField,
  value: PropertyValue | null | undefined,
  texts: PropertyTexts,
  locale?: LocaleInput,
): string {
  if (value === undefined || value === null || value === '') return texts.none
  if (field.options) {
    const chosen = Array.isArray(value) ? value : [value]
    const names = chosen.map((id) => field.options?.find((option) => option.id === id)?.name ?? id)
    return names.join(', ') || texts.none
  }
  if (typeof value === 'boolean') return value ? texts.yes : texts.no
  if (typeof value === 'number' && field.format && locale) {
    return formatPropertyNumber(locale, value, field.format)
  }
  if (typeof value === 'object' && 'dateTime' in value) {
    return `${value.dateTime.replace('T', ' ')} · ${value.timeZone}`
  }
  return String(value)
}

/** A percent is stored as it is shown: 40 reads "40%". What cannot be formatted is shown plain. */
export function formatPropertyNumber(
  locale: LocaleInput,
  value: number,
  format?: PropertyFormat,
  compact = false,
): string {
  try {
    return new Intl.NumberFormat(resolveLocale(locale), {
      ...numberOptions(format),
      ...(compact && { notation: 'compact', maximumFractionDigits: 1 }),
    }).format(value)
  } catch {
    return String(value)
  }
}

function numberOptions(format: PropertyFormat | undefined): Intl.NumberFormatOptions {
  switch (format?.style) {
    case 'currency':
      return { style: 'currency', currency: format.currency }
    case 'percent':
      return { style: 'unit', unit: 'percent', maximumFractionDigits: 2 }
    default:
      return { maximumFractionDigits: 6 }
  }
}

/** The symbol that a language uses for a currency, or the code itself when it is not known. */
export function currencySymbol(locale: LocaleInput, currency: string): string {
  try {
    const parts = new Intl.NumberFormat(resolveLocale(locale), {
      style: 'currency',
      currency,
    }).formatToParts(0)
    return parts.find(({ type }) => type === 'currency')?.value ?? currency
  } catch {
    return currency
  }
}

/** The device's time zone. */
export function localTimeZone(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'
  } catch {
    return 'UTC'
  }
}
