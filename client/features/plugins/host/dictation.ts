/** Speech for the views that take it as text. A view hears only of the dictation that it began last. */
import type { JsonObject } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { type Dictation, startDictation } from '@zarvo/modules/dictation'
import { useLocale } from '@zarvo/ui/messages'
import { onScopeDispose } from 'vue'
import type { ViewPort } from './port.ts'

export function useDictation({ manager, props, post }: ViewPort, isAllowed: boolean) {
  const locale = useLocale()
  let running: { dictation: Dictation; forget: () => void } | undefined
  let newest = 0

  function abort(): void {
    // Cleared before the abort: an end that the abort itself brings about then fails the check in
    // `start` and is not told to the view.
    const aborted = running
    running = undefined
    aborted?.forget()
    aborted?.dictation.abort()
  }
  onScopeDispose(abort)

  function start(session: number): void {
    abort()
    newest = session
    const tell = (event: object) => post({ kind: 'plugin-dictation-event', session, event })
    const unavailable = { type: 'end', error: 'unavailable' }
    if (!isAllowed) return tell(unavailable)
    let forget: () => void
    try {
      // Tracked before anything starts, so the manager can end the dictation through `abort`. If
      // tracking throws, the view hears an end at once and no dictation begins.
      forget = manager.trackViewResource(props.pluginId, props.viewId, abort)
    } catch {
      return tell(unavailable)
    }
    // Nothing is told before this has returned.
    const dictation = startDictation(locale.value, (event) => {
      // Late events of a replaced dictation stop here. After starts of 1 and 2, `running` holds
      // the dictation of 2, so words from 1 are dropped.
      if (running?.dictation !== dictation) return
      if (event.type === 'end') {
        running = undefined
        forget()
      }
      tell(event)
    })
    running = { dictation, forget }
  }

  return {
    request({ command, session }: JsonObject): void {
      if (!isWhole(session, 1)) return
      if (command === 'start') start(session)
      // A late stop for session 1 must not end session 2, which has become `newest` by then.
      if (command === 'stop' && session === newest) running?.dictation.stop()
    },
  }
}
