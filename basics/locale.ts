/** The interface languages, and the choice of one from what a person or a system prefers. */

export const SUPPORTED_LOCALES = ['en-US', 'pt-BR'] as const

export type Locale = (typeof SUPPORTED_LOCALES)[number]

/** What each language calls itself, for people who choose one. */
export const LOCALE_NAMES: Readonly<Record<Locale, string>> = {
  'en-US': 'English',
  'pt-BR': 'Português (Brasil)',
}

/** A language tag, or several in order of preference. */
export type LocaleInput = string | readonly string[] | null | undefined

export const DEFAULT_LOCALE: Locale = 'en-US'

export function isSupportedLocale(value: unknown): value is Locale {
  return SUPPORTED_LOCALES.some((locale) => locale === value)
}

/**
 * The offered tag that suits the preferred languages best, or nothing. Each language is tried whole
 * and then by its base language before the next one is looked at.
 */
export function matchLocale<Tag extends string>(
  languages: LocaleInput,
  tags: readonly Tag[],
): Tag | undefined {
  const offered = tags.map((tag) => ({ tag, lower: tag.toLowerCase() }))
  for (const language of listOf(languages)) {
    const wanted = language.trim().replaceAll('_', '-').toLowerCase()
    if (!wanted) continue
    const match =
      offered.find(({ lower }) => lower === wanted) ??
      offered.find(({ lower }) => baseLanguage(lower) === baseLanguage(wanted))
    if (match) return match.tag
  }
  return undefined
}

const MEMO_LIMIT = 64
const resolved = new Map<string, Locale>()

/** The interface language for any input; what matches nothing gets the default language. */
export function resolveLocale(languages: LocaleInput): Locale {
  const key = listOf(languages).join(',')
  const known = resolved.get(key)
  if (known) return known
  const locale = matchLocale(languages, SUPPORTED_LOCALES) ?? DEFAULT_LOCALE
  if (resolved.size < MEMO_LIMIT) resolved.set(key, locale)
  return locale
}

/** What a browser prefers, given its `Accept-Language` header: browsers write the best first. */
export function browserLanguages(header = ''): string[] {
  return header.split(',').map((entry) => entry.split(';', 1)[0] ?? '')
}

function listOf(languages: LocaleInput): readonly string[] {
  if (!languages) return []
  return typeof languages === 'string' ? [languages] : languages
}

function baseLanguage(tag: string): string {
  return tag.split('-', 1)[0] ?? tag
}
