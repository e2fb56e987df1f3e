/** Test files of the page share processes: none of them finds what another one left behind. */
import { afterAll, vi } from 'vitest'

afterAll(async () => {
  // What a component still loads would fail once the process ends.
  await vi.dynamicImportSettled()
  Reflect.deleteProperty(window, 'zarvo')
  localStorage.clear()
  sessionStorage.clear()
  document.body.replaceChildren()
  vi.resetModules()
})
