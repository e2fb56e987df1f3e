/**
 * Small things that stay on the device between starts. Storage may be full, switched off or spoilt;
 * what cannot be kept is missing later, and nobody is bothered with it.
 */

export function remembered(key: string): string | undefined {
  try {
    return localStorage.getItem(key) ?? undefined
  } catch {
    return undefined
  }
}

export function remember(key: string, value: string | undefined): void {
  try {
    if (value === undefined) localStorage.removeItem(key)
    else localStorage.setItem(key, value)
  } catch {
    // Nothing is kept.
  }
}

/** The texts of a list that was kept as JSON; none where something else was. */
export function rememberedList(key: string): string[] {
  try {
    const value: unknown = JSON.parse(remembered(key) ?? '[]')
    return Array.isArray(value) ? value.filter((item) => typeof item === 'string') : []
  } catch {
    return []
  }
}

export function rememberList(key: string, items: Iterable<string>): void {
  remember(key, JSON.stringify([...items]))
}
