/**
 * The theme of the document: reading it as plain data (for views in frames, terminals and editors),
 * replacing it, and following its changes.
 */
import { THEME_TOKENS } from './tokens.ts'

export type ColorScheme = 'light' | 'dark'

export interface Theme {
  colorScheme: ColorScheme
  /** Values by token name. Names that a theme may not set are ignored. */
  tokens: Record<string, string>
  /** Whether floating menus and dialogs are laid out as bottom sheets. */
  sheets?: boolean
}

export type ThemeSnapshot = Required<Theme>

/** The effective theme: what the page's own styles and any applied theme come to together. */
export function themeSnapshot(): ThemeSnapshot {
  const root = document.documentElement
  const style = getComputedStyle(root)
  return {
    colorScheme: style.colorScheme === 'dark' ? 'dark' : 'light',
    tokens: Object.fromEntries(
      THEME_TOKENS.map((name) => [name, style.getPropertyValue(name).trim()]),
    ),
    sheets: root.hasAttribute('data-sheets'),
  }
}

/** Applies a theme to the document and returns a function that puts back what was there before. */
export function applyTheme(theme: Theme): () => void {
  const root = document.documentElement
  const schemeBefore = root.getAttribute('data-theme')
  const sheetsBefore = root.hasAttribute('data-sheets')
  const themed = THEME_TOKENS.filter((name) => Object.hasOwn(theme.tokens, name))
  const tokensBefore = themed.map((name) => ({
    name,
    value: root.style.getPropertyValue(name),
    priority: root.style.getPropertyPriority(name),
  }))

  root.setAttribute('data-theme', theme.colorScheme === 'dark' ? 'dark' : 'light')
  root.toggleAttribute('data-sheets', theme.sheets === true)
  for (const name of themed) root.style.setProperty(name, theme.tokens[name] ?? null)

  return () => {
    if (schemeBefore === null) root.removeAttribute('data-theme')
    else root.setAttribute('data-theme', schemeBefore)
    root.toggleAttribute('data-sheets', sheetsBefore)
    for (const { name, value, priority } of tokensBefore) {
      if (value) root.style.setProperty(name, value, priority)
      else root.style.removeProperty(name)
    }
  }
}

const MEDIA_THAT_CHANGE_A_THEME = [
  '(prefers-color-scheme: dark)',
  '(prefers-contrast: more)',
  '(forced-colors: active)',
]

/**
 * Calls back with the effective theme at once, and again after every change of it: at most once a
 * frame, and only when a value really differs. Returns a function that stops watching.
 */
export function watchTheme(callback: (snapshot: ThemeSnapshot) => void): () => void {
  const stopped = new AbortController()
  let sent = ''
  let frame = 0

  const emit = () => {
    frame = 0
    const snapshot = themeSnapshot()
    const text = JSON.stringify(snapshot)
    if (text === sent) return
    sent = text
    callback(snapshot)
  }
  const schedule = () => {
    frame ||= requestAnimationFrame(emit)
  }

  const observer = new MutationObserver(schedule)
  observer.observe(document.documentElement, {
    attributeFilter: ['class', 'style', 'data-theme', 'data-sheets'],
  })
  observer.observe(document.head, {
    attributes: true,
    characterData: true,
    childList: true,
    subtree: true,
  })
  for (const query of MEDIA_THAT_CHANGE_A_THEME) {
    matchMedia(query).addEventListener('change', schedule, { signal: stopped.signal })
  }
  // Load events do not bubble; a stylesheet that has just arrived is heard on its way down.
  document.addEventListener('load', schedule, { capture: true, signal: stopped.signal })

  emit()
  return () => {
    stopped.abort()
    observer.disconnect()
    cancelAnimationFrame(frame)
  }
}
