/** The keys that are the window's, also while a plugin's view has the focus. */
import { isMacPlatform } from '../chords.ts'
import type { PluginManager } from './manager.ts'

const WINDOW_CHORDS = ['Mod+,']

export function windowShortcuts(manager: PluginManager): string[] {
  const commands = manager
    .list()
    .flatMap(({ enabled, manifest }) => (enabled ? manifest.contributes.commands : []))
  return [...WINDOW_CHORDS, ...commands.flatMap(({ keybinding }) => keybinding ?? [])]
}

/** Has the window hear keys that were pressed in a view. */
export function replayShortcut(chord: string, isMac = isMacPlatform()): void {
  const held = chord.split('+')
  const key = held.at(-1) ?? ''
  const code = key === ',' ? 'Comma' : /\d/.test(key) ? `Digit${key}` : `Key${key}`
  window.dispatchEvent(
    new KeyboardEvent('keydown', {
      key: key.toLowerCase(),
      code,
      ctrlKey: !isMac,
      metaKey: isMac,
      shiftKey: held.includes('Shift'),
      altKey: held.includes('Alt'),
      bubbles: true,
      cancelable: true,
    }),
  )
}
