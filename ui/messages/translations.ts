/**
 * Messages without a catalog: what the service, the shell and the cloud say, and the layers of the
 * page that speak to them. They are English whatever the interface speaks, so that code can look for
 * a phrase in them; whoever shows one translates it as the last step (`useTranslated`).
 */
import { resolveLocale, type Locale } from '@zarvo/basics/locale'
import { shallowReactive } from 'vue'

/** Answers nothing for a message that it doesn't know. */
type Translate = (message: string) => string | undefined

const lists: Partial<Record<Locale, () => Promise<Translate>>> = {
  'pt-BR': async () => (await import('@zarvo/contracts/sentences/portuguese')).inPortuguese,
}
const loaded = shallowReactive(new Map<Locale, Translate>())

/** Makes a language's list ready. What shows by then changes with it. */
export async function loadTranslations(language: string): Promise<void> {
  const locale = resolveLocale(language)
  const load = lists[locale]
  if (!load || loaded.has(locale)) return
  try {
    loaded.set(locale, await load())
  } catch {
    // People read the messages as they came, and the next change of language tries again.
  }
}

/** A message in a language, or as it came when the language's list lacks it. */
export function translated(message: string, language: string): string {
  return loaded.get(resolveLocale(language))?.(message) ?? message
}
