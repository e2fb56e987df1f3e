/**
 * Runs before the first paint: gives the boot screen the last theme's colours and the person's
 * language. Each step stands alone, so that whatever fails leaves the light theme or English.
 */
import { defineMessages } from '@zarvo/basics/catalog'
import { isSupportedLocale, resolveLocale } from '@zarvo/basics/locale'

const texts = defineMessages({
  'en-US': { starting: 'Starting Zarvo…' },
  'pt-BR': { starting: 'Iniciando o Zarvo…' },
})

const saved = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

try {
  const colours = saved('zarvo:boot-appearance') ?? {}
  for (const name of ['background', 'foreground', 'highlight']) {
    const colour: unknown = colours[name]
    if (typeof colour === 'string' && colour !== '') {
      document.documentElement.style.setProperty(`--boot-${name}`, colour)
    }
  }
} catch {}

function chosenLanguage(): unknown {
  try {
    return saved('zarvo:client-preferences')?.language
  } catch {
    return undefined
  }
}

const chosen = chosenLanguage()
const { languages, language } = navigator
const locale = isSupportedLocale(chosen)
  ? chosen
  : resolveLocale(languages.length > 0 ? languages : language)
document.documentElement.lang = locale

function sayStarting() {
  const status = document.getElementById('boot-status')
  if (status) status.textContent = texts(locale).starting
}
document.addEventListener('readystatechange', sayStarting, { once: true })
