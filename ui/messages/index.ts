export { defineMessages, type MessageCatalog, type MessageTree } from '@zarvo/basics/catalog'
export {
  DEFAULT_LOCALE,
  isSupportedLocale,
  LOCALE_NAMES,
  matchLocale,
  resolveLocale,
  SUPPORTED_LOCALES,
  type Locale,
  type LocaleInput,
} from '@zarvo/basics/locale'
export {
  LOCALE_KEY,
  localePlugin,
  provideLocale,
  useLocale,
  useMessages,
  useTranslated,
} from './active.ts'
export { kitMessages } from './kit/index.ts'
