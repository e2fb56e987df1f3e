/*
 * Asks serveInterfaceFile for addresses of the private scheme and checks the status, body and
 * headers it answers with. The files are real ones in a temporary folder: `ui` is the folder
 * served, and `secret` lies beside it, so an address that climbs out has something to find.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../../tests/temporary-folder.ts'
import { serveInterfaceFile } from './interface-files.ts'

// Vitest lifts this above the imports, so interface-files.ts gets its `net` from the desktop
// runtime.
vi.mock('electron', () => import('@zarvo/desktop-runtime'))

const folder = temporaryFolder()
mkdirSync(join(folder, 'ui'))
writeFileSync(join(folder, 'ui', 'index.html'), 'page')
writeFileSync(join(folder, 'ui', 'plugin-host.html'), 'host')
writeFileSync(join(folder, 'secret'), 'secret')

// An encoded slash survives URL parsing, so `..%2Fsecret` reaches the path check whole. `%E0%A4%A`
// ends in half an escape and cannot be decoded.
test.each([
  ['zarvo://app/index.html', 200],
  ['zarvo://other/index.html', 403],
  ['zarvo://app/..%2Fsecret', 403],
  ['zarvo://app/..%2F..%2F..%2Fetc%2Fpasswd', 403],
  ['zarvo://app/%E0%A4%A', 400],
  ['zarvo://app/missing.js', 404],
  ['zarvo://app/', 404],
])('answers %s with %i', async (address, status) => {
  const response = await serveInterfaceFile(join(folder, 'ui'), new Request(address))
  expect(response.status).toBe(status)
  // A refusal has a null body, which reads as an empty text.
  expect(await response.text()).toBe(status === 200 ? 'page' : '')
})

test('takes nothing but reads', async () => {
  const request = new Request('zarvo://app/index.html', { method: 'POST' })
  expect((await serveInterfaceFile(join(folder, 'ui'), request)).status).toBe(403)
})

test('gives the frames of each plugin a process of their own', async () => {
  const request = new Request('zarvo://app/plugin-host.html')
  const response = await serveInterfaceFile(join(folder, 'ui'), request)
  expect(response.headers.get('document-isolation-policy')).toBe('isolate-and-credentialless')
  expect(await response.text()).toBe('host')
})
