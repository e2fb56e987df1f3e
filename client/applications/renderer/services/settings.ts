/** Whether Settings shows, and what it was asked for. */
import { useUsageStore } from '@zarvo/modules/usage'
import { shallowReactive } from 'vue'

export type SettingsState = ReturnType<typeof createSettings>

export function createSettings() {
  const usage = useUsageStore()
  const state = shallowReactive({
    isOpen: false,
    /** The id of the section that was asked for; the dialog's own start without one. */
    section: undefined as string | undefined,

    open(section?: string) {
      if (!state.isOpen) {
        const counted = section?.startsWith('plugin:') ? 'plugin' : section
        usage.record('settings_opened', { section: counted ?? 'general' })
      }
      if (section !== undefined || !state.isOpen) state.section = section
      state.isOpen = true
    },
    close() {
      state.isOpen = false
      state.section = undefined
    },
  })
  return state
}
