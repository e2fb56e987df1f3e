/** Calls every listener; one that fails is logged and keeps no other from hearing. */
export function announce<Event>(listeners: Iterable<(event: Event) => void>, event: Event): void {
  for (const listener of listeners) {
    try {
      listener(event)
    } catch (failure) {
      console.error(failure)
    }
  }
}
