import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { COMPUTER_KEY_HEADER } from '@zarvo/contracts/cloud/headers'
import { afterEach, expect, test, vi } from 'vitest'
import { startCloud } from './index.ts'

vi.setConfig({ testTimeout: 30_000 })

const folder = mkdtempSync(join(tmpdir(), 'zarvo-cloud-start-'))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

test('an embedded cloud stays at its address, with everybody in it, until the port is taken', async () => {
  const start = () =>
    startCloud({ dataFolder: join(folder, 'cloud'), storesFolder: folder, embedded: true })
  const send = async (origin: string, path: string) => {
    const body = JSON.stringify({ email: 'ada@zarvo.example', password: 'correct horse' })
    return (await fetch(origin + path, { method: 'POST', body })).status
  }
  const first = await start()
  expect(await send(first.origin, '/auth/sign-up')).toBe(200)
  await first.close()
  const second = await start()
  expect(second.origin).toBe(first.origin)
  expect(await send(second.origin, '/auth/sign-in')).toBe(200)
  await second.close()

  const other = createServer()
  await new Promise<void>((resolve) => {
    other.listen(Number(new URL(first.origin).port), '127.0.0.1', resolve)
  })
  const third = await start()
  expect(third.origin).not.toBe(first.origin)
  expect(await send(third.origin, '/auth/sign-in')).toBe(200)
  await third.close()
  other.close()
})

test('only the service beside an embedded cloud can add a person', async () => {
  const cloud = await startCloud({
    dataFolder: join(folder, 'guarded'),
    storesFolder: folder,
    embedded: true,
    signUpKey: 'key',
  })
  const signUp = async (headers: Record<string, string>) => {
    const body = JSON.stringify({ email: 'ada@zarvo.example', password: 'correct horse' })
    return (await fetch(`${cloud.origin}/auth/sign-up`, { method: 'POST', headers, body })).status
  }
  expect(await signUp({})).toBe(403)
  expect(await signUp({ [COMPUTER_KEY_HEADER]: 'guess' })).toBe(403)
  expect(await signUp({ [COMPUTER_KEY_HEADER]: 'key' })).toBe(200)
  await cloud.close()
})
