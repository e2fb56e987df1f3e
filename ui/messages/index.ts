export { LOCALE_KEY, localePlugin, provideLocale, useLocale, useMessages } from './active.ts'
export { defineMessages, type MessageCatalog, type MessageTree } from './catalog.ts'
export {
  DEFAULT_LOCALE,
  isSupportedLocale,
  LOCALE_NAMES,
  matchLocale,
  resolveLocale,
  SUPPORTED_LOCALES,
  type Locale,
  type LocaleInput,
} from './locale.ts'
export { kitMessages } from './kit/index.ts'
