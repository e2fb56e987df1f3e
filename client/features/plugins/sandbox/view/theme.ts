/** The window's look in a view that takes it. */
import { fieldsOf } from '@zarvo/basics/json'
import type { ViewTheme } from '@zarvo/plugin-sdk/view-api'

const MOST_UNITS = 512

/**
 * The names set last time. They are removed first, so a token that the next theme lacks doesn't
 * linger.
 */
let applied: string[] = []

export function applyViewTheme(theme: ViewTheme): void {
  const root = document.documentElement
  for (const name of applied) root.style.removeProperty(name)
  // Whatever doesn't fit is left out without an error: `--ed-ground` passes, while `color` and
  // `--ed-h1` don't.
  const tokens = Object.entries(fieldsOf(theme.tokens)).filter(
    (entry): entry is [string, string] =>
      /^--ed-[a-z-]+$/.test(entry[0]) &&
      typeof entry[1] === 'string' &&
      entry[1].length <= MOST_UNITS,
  )
  for (const [name, value] of tokens) root.style.setProperty(name, value)
  applied = tokens.map(([name]) => name)
  root.style.colorScheme = theme.colorScheme
  root.toggleAttribute('data-sheets', theme.sheets === true)
}
