/** Small choices kept on this device; without storage they last as long as the window. */
import { watch, type Ref } from 'vue'

export function storedFlag(key: string): boolean | undefined {
  try {
    const stored = localStorage.getItem(key)
    return stored === null ? undefined : stored === 'true'
  } catch {
    return undefined
  }
}

/** Stores every change from now on. */
export function keepFlag(key: string, flag: Ref<boolean>): void {
  watch(
    flag,
    (value) => {
      try {
        localStorage.setItem(key, String(value))
      } catch {
        // The next window starts as this one did.
      }
    },
    // A choice may take its own component away.
    { flush: 'sync' },
  )
}
