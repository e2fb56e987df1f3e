/*
 * Drives a `HostConnection` against a local HTTP server whose answer to `/events` each test
 * supplies, while other requests get a successful null. The tests cover the wait for the `ready`
 * line, then which later events are ignored and which one ends the connection. Servers are
 * registered in `ends` and closed after each test.
 */
import { createServer, type ServerResponse } from 'node:http'
import { listen } from '@zarvo/basics/node/port'
import { afterEach, expect, test, vi } from 'vitest'
import { HostConnection } from './host-connection.ts'

const JSON_LINES = { 'Content-Type': 'application/x-ndjson' }
const ends: (() => void)[] = []
afterEach(() => {
  // `splice(0)` empties the list as it is read, so no server is closed again after a later test.
  for (const end of ends.splice(0)) end()
})

/** Connects to a host that answers the request for its events as given. */
async function connectionTo(events: (response: ServerResponse) => void) {
  const server = createServer((request, response) => {
    if (request.url === '/events') events(response)
    else response.end('{"ok":true,"value":null}')
  })
  const port = await listen(server, 0, '127.0.0.1')
  // Event streams may still be open, and `close` alone would wait for them.
  ends.push(() => {
    server.closeAllConnections()
    server.close()
  })
  const url = `http://127.0.0.1:${port}`
  const heard = { filesChanged: vi.fn(), agentActivity: vi.fn() }
  const descriptor = { url, token: 't', instanceId: 'i' }
  return { connection: new HostConnection(descriptor, 'zarvo://app', heard), heard }
}

const REFUSED = 'Could not attach to the local host. Reconnect to the project.'

// The last column is a part of the expected message. The endless line is 1024 × 1024 + 1
// characters and its response stays open, so its size has to end it.
test.each<[string, (response: ServerResponse) => void, string]>([
  [
    'compresses',
    (r) => r.writeHead(200, { ...JSON_LINES, 'Content-Encoding': 'gzip' }).end(),
    REFUSED,
  ],
  ['answers a page', (r) => r.writeHead(200, { 'Content-Type': 'text/html' }).end(), REFUSED],
  ['refuses', (r) => r.writeHead(403).end(), REFUSED],
  ['leaves', (r) => r.writeHead(200, JSON_LINES).end(), 'Local host disconnected. Reconnecting'],
  ['talks nonsense', (r) => r.writeHead(200, JSON_LINES).end('{ half\n'), 'JSON'],
  [
    'never ends a line',
    (r) => r.writeHead(200, JSON_LINES).write('x'.repeat(1_048_577)),
    'Host event exceeded the stream limit.',
  ],
])('a host that %s instead of being ready is given up', async (_what, events, sentence) => {
  const { connection } = await connectionTo(events)
  await expect(connection.connect()).rejects.toThrow(sentence)
})

test('a host that is never ready is given up after ten seconds', async () => {
  // `setImmediate` stays real, so the loop below can let network traffic through.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const opened = vi.fn()
  const { connection } = await connectionTo((response) => {
    response.writeHead(200, JSON_LINES).flushHeaders()
    opened()
  })
  // The expectation is attached before the clock moves, so the rejection never goes unhandled.
  const connecting = expect(connection.connect()).rejects.toMatchObject({
    message: 'Host attachment timed out.',
    executionCause: 'timeout',
  })
  // Time may move only once the request has arrived and a timer is set; a timer set later would
  // miss the ten seconds.
  while (opened.mock.calls.length === 0 || vi.getTimerCount() === 0) {
    await new Promise((soon) => setImmediate(soon))
  }
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  await connecting
})

test('news of folders that are not attached are ignored, a session that is none ends it', async () => {
  const folder = { daemonFolderId: 'a'.repeat(64), generation: crypto.randomUUID() }
  let stream: ServerResponse | undefined
  const { connection } = await connectionTo((response) => {
    stream = response.writeHead(200, JSON_LINES)
    stream.write('{"type":"ready"}\n')
  })
  await connection.connect()
  const tell = (line: object) => stream?.write(`${JSON.stringify(line)}\n`)
  tell({ type: 'workspace', workspace: folder })
  tell({ type: 'released', workspace: 'x' })
  tell({ type: 'terminal', event: { subscriptionId: 'unknown' } })
  // Gives the three lines real time to arrive, since nothing signals that an event was ignored.
  await new Promise((later) => setTimeout(later, 50))
  expect(connection.ended).toBe(false)
  // The same type as the first ignored event, but with a string where the folder object was.
  tell({ type: 'workspace', workspace: 'x' })
  await vi.waitFor(() => expect(connection.ended).toBe(true))
})
