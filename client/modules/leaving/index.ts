/**
 * What the page has to finish before it goes. The desktop application asks for it and waits; a browser
 * only lets the page begin.
 */
import { LEAVING_EVENT } from '@zarvo/contracts/daemon/shell'
import { onScopeDispose } from 'vue'

/** Ends with the scope that it is called in. */
export function beforeLeaving(finish: () => Promise<unknown>): void {
  const begin = () => void finish()
  const wait = (event: Event) => {
    const { detail } = event as CustomEvent<Promise<unknown>[]>
    detail.push(finish())
  }
  window.addEventListener('beforeunload', begin)
  window.addEventListener(LEAVING_EVENT, wait)
  onScopeDispose(() => {
    window.removeEventListener('beforeunload', begin)
    window.removeEventListener(LEAVING_EVENT, wait)
  })
}
