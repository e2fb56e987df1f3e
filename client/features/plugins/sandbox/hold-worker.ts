/** Runs a plugin's worker for the window, and carries what they say to each other. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { argumentBytes, MEBIBYTE } from '../gate/argument-bytes.ts'
import type { Connection } from './connection.ts'
import { excessOf } from './excess.ts'
import { FLOOD, floodWatch } from './flood.ts'

export function holdWorker(message: JsonObject, { post, listen }: Connection): void {
  const { workerSource, code, manifest, locale, core } = message
  const source = new Blob([String(workerSource)], { type: 'text/javascript' })
  const address = URL.createObjectURL(source)
  const worker = new Worker(address)
  URL.revokeObjectURL(address)

  /** The plugin hears at once what the window would say to too large a message. */
  function hand(message: JsonObject): void {
    const { kind, id, method, args } = message
    const isRequest = kind === 'request'
    const excess = isRequest
      ? excessOf([method, args], argumentBytes(method))
      : excessOf(message, MEBIBYTE)
    if (excess === undefined) post(message)
    else if (isRequest) worker.postMessage({ kind: 'response', id, error: excess })
    else post({ kind: String(kind), id: Number(id), message: excess, error: excess })
  }

  const isFlood = floodWatch(FLOOD.worker)
  function carry({ data }: MessageEvent): void {
    if (core === true) return post(fieldsOf(data))
    if (!isFlood()) return hand(fieldsOf(data))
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
