/** Answers the requests for private addresses, which no server ever hears of. */
import type { Page } from 'playwright-core'
import { fromBrowserAddress, privateAddresses, privateSchemeOf } from './addresses.ts'

export type ProtocolHandler = (request: Request) => Response | Promise<Response>

interface ReceivedHeaders {
  url: string
  responseHeaders?: Record<string, string[]>
}
export type HeadersListener = (
  details: ReceivedHeaders,
  callback: (response: { responseHeaders?: Record<string, string | string[]> }) => void,
) => void

export interface PrivateAnswer {
  status: number
  headers: Record<string, string>
  body: Buffer
}

export class PrivateAnswers {
  readonly handlers = new Map<string, ProtocolHandler>()
  /** What the application makes of every answer's headers. */
  headersListener: HeadersListener | undefined

  /** The answer to a request of the browser; nothing when its address is a public one. */
  async find(
    address: string,
    method: string,
    body: Buffer | null,
  ): Promise<PrivateAnswer | undefined> {
    const handler = this.handlers.get(privateSchemeOf(address) ?? '')
    if (!handler) return
    const url = fromBrowserAddress(address)
    const request = new Request(url, { method, ...(body && { body: new Uint8Array(body) }) })
    const response = await handler(request)
    return {
      status: response.status,
      headers: this.#rewritten(url, Object.fromEntries(response.headers)),
      body: Buffer.from(await response.arrayBuffer()),
    }
  }

  /** The driver passes over the scripts of worklets, so they are answered here. */
  async serveWorklets(page: Page): Promise<void> {
    const devtools = await page.context().newCDPSession(page)
    devtools.on('Fetch.requestPaused', ({ requestId, networkId, request }) => {
      const found = networkId ? undefined : this.find(request.url, request.method, null)
      Promise.resolve(found)
        .then((answer) =>
          answer
            ? devtools.send('Fetch.fulfillRequest', {
                requestId,
                responseCode: answer.status,
                responseHeaders: Object.entries(answer.headers).map(([name, value]) => ({
                  name,
                  value,
                })),
                body: answer.body.toString('base64'),
              })
            : devtools.send('Fetch.continueRequest', { requestId }),
        )
        // The page may be gone before it has its answer.
        .catch(() => undefined)
    })
    const patterns = privateAddresses().map((urlPattern) => ({
      urlPattern,
      resourceType: 'Script' as const,
    }))
    await devtools.send('Fetch.enable', { patterns })
  }

  #rewritten(url: string, headers: Record<string, string>): Record<string, string> {
    const received = Object.entries(headers).map(([name, value]) => [name, [value]])
    const details = { url, responseHeaders: Object.fromEntries(received) }
    let rewritten: Record<string, string | string[]> = details.responseHeaders
    this.headersListener?.(details, ({ responseHeaders }) => {
      rewritten = responseHeaders ?? rewritten
    })
    return Object.fromEntries(
      Object.entries(rewritten).map(([name, value]) => [name, [value].flat().join(', ')]),
    )
  }
}
