import { resolveLocale, type Locale } from '@zarvo/ui/messages'
import { defineStore } from 'pinia'
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { preferencesMessages } from './messages.ts'
import {
  acceptedPreferences,
  defaultClientPreferences,
  isAccepted,
  type ClientPreferences,
} from './preferences.ts'

const STORAGE_KEY = 'zarvo:client-preferences'

export const useClientPreferencesStore = defineStore('client-preferences', () => {
  const failure = ref<'readFailed' | 'saveFailed'>()
  const saved = readSaved()
  const defaults = shallowRef<Readonly<ClientPreferences>>(defaultClientPreferences)
  const preferences = shallowRef<Readonly<ClientPreferences>>({ ...defaults.value, ...saved })

  function readSaved(): Partial<ClientPreferences> {
    try {
      return acceptedPreferences(JSON.parse(localStorage.getItem(STORAGE_KEY) ?? 'null'))
    } catch {
      failure.value = 'readFailed'
      return {}
    }
  }

  const deviceLanguages = shallowRef(navigator.languages)
  const readLanguages = () => void (deviceLanguages.value = navigator.languages)
  window.addEventListener('languagechange', readLanguages)
  onScopeDispose(() => window.removeEventListener('languagechange', readLanguages))

  const systemLocale = computed(() =>
    resolveLocale(deviceLanguages.value.length ? deviceLanguages.value : navigator.language),
  )
  /** The interface language of the whole window. */
  const locale = computed((): Locale => {
    const { language } = preferences.value
    return language === 'system' ? systemLocale.value : language
  })

  /** What went wrong with the preferences, for the person; writing an empty text settles it. */
  const error = computed({
    get: () => (failure.value ? preferencesMessages(locale.value)[failure.value] : ''),
    set: (text: string) => {
      if (!text) failure.value = undefined
    },
  })

  /** Saves a change and applies it. One that cannot be saved, or with a value out of range, does nothing. */
  function update(change: Partial<ClientPreferences>): void {
    if (!Object.entries(change).every(isAccepted)) return
    const changed = { ...preferences.value, ...change }
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify(changed))
    } catch {
      failure.value = 'saveFailed'
      return
    }
    preferences.value = changed
    failure.value = undefined
  }

  /** Sets an application's own defaults, such as larger text on a phone. What the device saved stays. */
  function prefer(change: Partial<ClientPreferences>): void {
    const preferred = acceptedPreferences(change)
    const open = Object.entries(preferred).filter(([key]) => !Object.hasOwn(saved, key))
    defaults.value = { ...defaults.value, ...preferred }
    preferences.value = { ...preferences.value, ...Object.fromEntries(open) }
  }

  return { preferences, defaults, locale, systemLocale, error, update, prefer }
})
