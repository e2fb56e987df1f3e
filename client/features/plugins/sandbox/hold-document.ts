/** Shows a document of the person's, with the script through which the window edits it. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'

const attribute = (value: unknown) =>
  String(value).replaceAll('&', '&amp;').replaceAll('"', '&quot;')

/** `windowOrigin` is where the messages of the window come from; the document's own may claim any. */
export function holdDocument(message: JsonObject, windowOrigin: string): void {
  const { channel, html } = message
  const frame = document.createElement('iframe')
  frame.title = 'HTML document'
  frame.setAttribute('sandbox', 'allow-scripts')
  addEventListener('message', ({ data, source, origin }) => {
    if (fieldsOf(data).channel !== channel) return
    if (source === parent && origin === windowOrigin) frame.contentWindow?.postMessage(data, '*')
    else if (source === frame.contentWindow) parent.postMessage(data, '*')
  })
  const text = String(html)
  // It stays first, since it chooses how the document is drawn.
  const [doctype = ''] = /^\s*<!doctype[^>]*>/i.exec(text) ?? []
  frame.srcdoc = doctype + runtimeScript(message) + text.slice(doctype.length)
  document.body.append(frame)
}

function runtimeScript({ channel, runtime, scroll }: JsonObject): string {
  if (typeof runtime !== 'string' || runtime === '') return ''
  const place = (axis: 'x' | 'y') => {
    const value = fieldsOf(scroll)[axis]
    return `data-zarvo-scroll-${axis}="${typeof value === 'number' ? value : 0}"`
  }
  return `<script data-zarvo-channel="${attribute(channel)}" ${place('x')} ${place('y')}>${runtime}</script>`
}
