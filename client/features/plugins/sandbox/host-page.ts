/**
 * The script of the page that every sandboxed frame loads. The page has an origin of its own that nobody
 * shares, and does nothing until the window that embeds it says once what it is for.
 */
import { fieldsOf } from '@zarvo/basics/json'
import { connect } from './connection.ts'
import { holdDocument } from './hold-document.ts'
import { holdWorker } from './hold-worker.ts'
import { holdView } from './view/hold-view.ts'

const windowOrigin = `${location.protocol}//${location.host}`

function begin({ data, source, origin }: MessageEvent): void {
  const message = fieldsOf(data)
  const isTrusted = parent !== window && source === parent && origin === windowOrigin
  if (!isTrusted || message.kind !== 'initialize') return
  removeEventListener('message', begin)
  if (message.mode === 'worker') holdWorker(message, connect(message.channel))
  if (message.mode === 'ui') holdView(message)
  if (message.mode === 'document') holdDocument(message, windowOrigin)
}
addEventListener('message', begin)
