/** Keys held together, as the manifests of plugins write them. */

export const isMacPlatform = () => /mac/i.test(navigator.platform)

/** The keys held; by the key's place, whatever Shift and Option make of it. */
export function chordOf(event: KeyboardEvent, isMac = isMacPlatform()): string | undefined {
  const { code, ctrlKey, metaKey, shiftKey, altKey } = event
  const isMod = isMac ? metaKey && !ctrlKey : ctrlKey && !metaKey
  const key = code === 'Comma' ? ',' : /^(?:Key([A-Z])|Digit(\d))$/.exec(code)?.slice(1).join('')
  if (!isMod || !key) return undefined
  return ['Mod', ...(shiftKey ? ['Shift'] : []), ...(altKey ? ['Alt'] : []), key].join('+')
}

const MAC_SYMBOLS: Partial<Record<string, string>> = { Mod: '⌘', Shift: '⇧', Alt: '⌥' }

/** The keys as people know them: `⌘⇧P` on a Mac, `Ctrl+Shift+P` elsewhere. */
export function shortcutLabel(chord: string, isMac = isMacPlatform()): string {
  const keys = chord.split('+')
  if (isMac) return keys.map((key) => MAC_SYMBOLS[key] ?? key).join('')
  return keys.map((key) => (key === 'Mod' ? 'Ctrl' : key)).join('+')
}
