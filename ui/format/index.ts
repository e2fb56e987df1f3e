/**
 * Locale-aware formatting. Formatters are costly to build, so each is built once for its kind,
 * language and options, and shared by everything on the page.
 */
import { resolveLocale, type Locale, type LocaleInput } from '@zarvo/basics/locale'

export type FormatterKind = 'date' | 'number' | 'list' | 'collator'

const CACHE_LIMIT = 256
const formatters = new Map<string, unknown>()

/**
 * The shared formatter for a kind, language and options, made by `create` when it is first asked
 * for. Always call it with the same maker for a kind: the kind stands for the maker's type.
 */
export function cachedFormatter<Formatter>(
  kind: FormatterKind,
  languages: LocaleInput,
  options: object | undefined,
  create: (locale: Locale) => Formatter,
): Formatter {
  const locale = resolveLocale(languages)
  const key = `${kind}|${locale}|${options ? JSON.stringify(options) : ''}`
  const known = formatters.get(key)
  if (known) return known as Formatter
  const formatter = create(locale)
  if (formatters.size > CACHE_LIMIT) formatters.clear()
  formatters.set(key, formatter)
  return formatter
}

/** Formats a date or a date text. The value must be a valid time. */
export function formatDate(
  languages: LocaleInput,
  value: Date | string,
  options?: Intl.DateTimeFormatOptions,
): string {
  return cachedFormatter(
    'date',
    languages,
    options,
    (locale) => new Intl.DateTimeFormat(locale, options),
  ).format(typeof value === 'string' ? new Date(value) : value)
}

/** A day, such as `2026-04-02`, with its year unless that is the present one. It is the same everywhere. */
export function formatDay(languages: LocaleInput, day: string, now = Date.now()): string {
  const isThisYear = day.startsWith(`${new Date(now).getFullYear()}-`)
  return formatDate(languages, `${day}T00:00:00Z`, {
    month: 'short',
    day: 'numeric',
    ...(!isThisYear && { year: 'numeric' }),
    timeZone: 'UTC',
  })
}

export function formatNumber(
  languages: LocaleInput,
  value: number,
  options?: Intl.NumberFormatOptions,
): string {
  return cachedFormatter(
    'number',
    languages,
    options,
    (locale) => new Intl.NumberFormat(locale, options),
  ).format(value)
}

/** Joins texts as a sentence would: "a, b, and c". */
export function formatList(
  languages: LocaleInput,
  items: Iterable<string>,
  options?: Intl.ListFormatOptions,
): string {
  return cachedFormatter(
    'list',
    languages,
    options,
    (locale) => new Intl.ListFormat(locale, options),
  ).format(items)
}

/** Orders texts for people: case and accents do not count, and "item 2" comes before "item 10". */
export function compareText(languages: LocaleInput, a: string, b: string): number {
  return cachedFormatter(
    'collator',
    languages,
    undefined,
    (locale) => new Intl.Collator(locale, { sensitivity: 'base', numeric: true }),
  ).compare(a, b)
}
