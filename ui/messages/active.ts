/** The active interface language, provided to the component tree and followed by every text. */
import type { MessageCatalog } from '@zarvo/basics/catalog'
import { DEFAULT_LOCALE } from '@zarvo/basics/locale'
import {
  computed,
  hasInjectionContext,
  inject,
  readonly,
  ref,
  watch,
  type App,
  type ComputedRef,
  type InjectionKey,
  type Plugin,
  type Ref,
} from 'vue'
import { loadTranslations, translated } from './translations.ts'

export const LOCALE_KEY: InjectionKey<Readonly<Ref<string>>> = Symbol('zarvo-locale')

const defaultLocale: Readonly<Ref<string>> = readonly(ref(DEFAULT_LOCALE))

/** Gives an application its language, and keeps the translations of messages ready in it. */
export function provideLocale(app: App, locale: Readonly<Ref<string>>): void {
  app.provide(LOCALE_KEY, locale)
  app.onUnmount(watch(locale, loadTranslations, { immediate: true }))
}

/** `provideLocale` for an application that installs its language as a plugin. */
export function localePlugin(locale: Readonly<Ref<string>>): Plugin {
  return { install: (app: App) => provideLocale(app, locale) }
}

/** The active language, or the default one where none was provided. */
export function useLocale(): Readonly<Ref<string>> {
  return hasInjectionContext() ? inject(LOCALE_KEY, defaultLocale) : defaultLocale
}

/** A catalog's texts in the active language. */
export function useMessages<Messages>(catalog: MessageCatalog<Messages>): ComputedRef<Messages> {
  const locale = useLocale()
  return computed(() => catalog(locale.value))
}

/** The function that words a message in the active language, as the last step before it is shown. */
export function useTranslated(): (message: string) => string {
  const locale = useLocale()
  return (message) => translated(message, locale.value)
}
