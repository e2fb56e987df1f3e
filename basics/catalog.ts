/** Message catalogs: the texts of a module in every interface language. */
import { resolveLocale, type Locale, type LocaleInput } from './locale.ts'

/** The texts of one language: strings, or functions of what the text mentions. */
export interface MessageTree {
  readonly [key: string]: string | ((...values: never[]) => string) | MessageTree
}

/** The texts of the resolved language; `catalogs` holds every language's. */
export interface MessageCatalog<Messages> {
  (languages: LocaleInput): Messages
  readonly catalogs: Readonly<Record<Locale, Messages>>
}

/**
 * Defines a catalog. The types hold both languages to the same keys, so a lookup never has to fall
 * back from one language to another in the middle of a screen.
 */
export function defineMessages<Messages extends MessageTree>(
  catalogs: Record<Locale, Messages>,
): MessageCatalog<Messages> {
  const catalog = (languages: LocaleInput) => catalogs[resolveLocale(languages)]
  return Object.assign(catalog, { catalogs })
}
