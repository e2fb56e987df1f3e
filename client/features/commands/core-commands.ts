import { watch } from 'vue'
import { useCommandsStore, type CoreCommand } from './store.ts'

/** Offers the caller's commands for as long as its scope lives; the list may follow any state. */
export function useCoreCommands(commands: () => CoreCommand[]): void {
  const store = useCommandsStore()
  watch(
    commands,
    (offered, _before, onCleanup) => {
      const removals = offered.map(store.register)
      onCleanup(() => removals.forEach((remove) => remove()))
    },
    { immediate: true },
  )
}
