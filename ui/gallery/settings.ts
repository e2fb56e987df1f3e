/** What the gallery's address asks for: `?group=menus&theme=dark&locale=pt-BR&sheets`. */
import { DEFAULT_LOCALE, resolveLocale } from '../messages/index.ts'
import type { ColorScheme } from '../theme/index.ts'

const query = new URLSearchParams(location.search)

export const settings = {
  /** The group to show; every group when absent. */
  group: query.get('group'),
  theme: (query.get('theme') === 'dark' ? 'dark' : 'light') satisfies ColorScheme as ColorScheme,
  locale: resolveLocale(query.get('locale') ?? DEFAULT_LOCALE),
  /** The phone layout, where menus and dialogs are bottom sheets. */
  sheets: query.has('sheets'),
}

/** The gallery's address with one setting changed. */
export function addressWith(name: string, value: string | null): string {
  const changed = new URLSearchParams(query)
  if (value === null) changed.delete(name)
  else changed.set(name, value)
  return `?${changed}`
}
