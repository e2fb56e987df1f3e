/*
 * Checks the policies as the strings that a browser would get, one directive at a time. The first
 * test covers how configured addresses become sources, the second which paths count as a plugin's
 * host page and what those may reach.
 */
import { expect, test } from 'vitest'
import { isolationHeaders, mainPagePolicy, pagePolicy } from './page-policy.ts'

/**
 * The space after the name keeps a longer directive name with the same beginning from matching.
 */
const directive = (policy: string, name: string) =>
  policy.split('; ').find((entry) => entry.startsWith(`${name} `))

test('the main page connects to the relay as a socket, and frames the cloud', () => {
  const own = mainPagePolicy({
    ZARVO_RELAY_URL: 'https://relay.example/path',
    ZARVO_CLOUD_URL: 'https://cloud.example/api',
  })
  expect(directive(own, 'connect-src')).toBe('connect-src wss://relay.example ws://127.0.0.1:*')
  expect(directive(own, 'frame-src')).toMatch(
    /^frame-src 'self' blob: .* https:\/\/cloud\.example$/,
  )

  // An empty relay address counts as none, so no `wss:` source appears.
  const embedded = mainPagePolicy({ ZARVO_RELAY_URL: '' }, ["'self'", 'ws://localhost:5173'])
  expect(directive(embedded, 'connect-src')).toBe(
    "connect-src 'self' ws://localhost:5173 ws://127.0.0.1:*",
  )
  expect(directive(embedded, 'frame-src')).toMatch(/ http:\/\/127\.0\.0\.1:\*$/)
})

test('only the host page of a plugin in the network table may connect anywhere', () => {
  // The main policy passed in is the bare word `main`, which holds no directive, so the fallback
  // shows that a path got the main policy.
  const connects = (path: string) => directive(pagePolicy(path, 'main'), 'connect-src') ?? 'main'
  expect(connects('/plugin-host.html')).toBe("connect-src 'none'")
  expect(isolationHeaders('/plugin-host.html')).toHaveProperty('Document-Isolation-Policy')
  expect(isolationHeaders('/index.html')).toEqual({})
  expect(connects('/plugin-host.zarvo.telemetry.html')).toMatch(/^connect-src https:/)
  // `constructor` is a name that every plain object inherits, so it must not count as an entry of
  // the table.
  for (const path of [
    '/index.html',
    '/plugin-host.other.html',
    '/plugin-host.constructor.html',
    '/x/plugin-host.html',
  ]) {
    expect(connects(path)).toBe('main')
  }
})
