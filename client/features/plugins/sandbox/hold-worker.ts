/** Runs a plugin's worker for the window, and carries what they say to each other. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import type { Connection } from './connection.ts'

/**
 * Messages in a second after which a plugin from elsewhere is ended here. The window has given it up by
 * then, but would not be heard among what still waits to be carried.
 */
const FLOOD = 2000

export function holdWorker(message: JsonObject, { post, listen }: Connection): void {
  const { workerSource, code, manifest, locale, core } = message
  const source = new Blob([String(workerSource)], { type: 'text/javascript' })
  const address = URL.createObjectURL(source)
  const worker = new Worker(address)
  URL.revokeObjectURL(address)

  let second = 0
  let carried = 0
  function carry({ data }: MessageEvent): void {
    const now = Math.floor(performance.now() / 1000)
    if (now !== second) [second, carried] = [now, 0]
    carried += 1
    if (core === true || carried <= FLOOD) return post(fieldsOf(data))
    worker.removeEventListener('message', carry)
    worker.terminate()
  }
  worker.addEventListener('message', carry)
  worker.addEventListener('error', (event) => {
    event.preventDefault()
    post({ kind: 'fatal', message: event.message || 'Plugin worker failed.' })
  })
  listen((told) => {
    if (told.kind === 'terminate') worker.terminate()
    else worker.postMessage(told)
  })
  worker.postMessage({ kind: 'initialize', code, manifest, locale, core: core === true })
}
