/** The keys with which commands of plugins are run anywhere in the window. */
import { errorMessage } from '@zarvo/modules/errors'
import { onMounted, onScopeDispose } from 'vue'
import { chordOf } from '../chords.ts'
import type { PluginManager } from './manager.ts'

/** Where keys belong to what has the focus. */
const KEEPS_KEYS = '.xterm'
const MODALS = 'dialog[open], [aria-modal="true"]'

/** Runs the first command that has the keys. A failure is reported, and ends nothing. */
export function usePluginKeybindings(
  manager: PluginManager,
  report: (message: string) => void,
): void {
  function press(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.isComposing || event.repeat) return
    const chord = chordOf(event)
    const target = event.target instanceof Element ? event.target : undefined
    if (!chord || target?.closest(KEEPS_KEYS) || document.querySelector(MODALS)) return
    for (const { enabled, manifest } of manager.list()) {
      const command = manifest.contributes.commands.find(({ keybinding }) => keybinding === chord)
      if (!enabled || !command) continue
      event.preventDefault()
      manager
        .execute(manifest.id, command.id)
        .catch((failure: unknown) => report(errorMessage(failure)))
      return
    }
  }
  onMounted(() => addEventListener('keydown', press))
  onScopeDispose(() => removeEventListener('keydown', press))
}
