/*
 * Starts whole clouds on temporary folders and talks to them over HTTP. The first two tests close
 * a cloud and start it again on the same data folder, to see what outlasts a restart: the port,
 * the accounts and the demand that the tables be there. The others look at who may sign up or in,
 * and at which addresses answer. Every test begins with a new folder and closes the clouds it
 * started.
 */
import { readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { listen } from '@zarvo/basics/node/port'
import { COMPUTER_KEY_HEADER } from '@zarvo/contracts/cloud/headers'
import { beforeEach, expect, test, vi } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { startCloud } from './index.ts'

let folder: string
beforeEach(() => {
  folder = temporaryFolder()
})

test('an embedded cloud stays at its address, with everybody in it, until the port is taken', async () => {
  // No port is given, so each start tries the one kept in the data folder.
  const start = () =>
    startCloud({ dataFolder: join(folder, 'cloud'), storesFolder: folder, embedded: true })
  const send = async (origin: string, path: string) => {
    const body = JSON.stringify({ email: 'ada@zarvo.example', password: 'correct horse' })
    // The second cloud has the origin of the first, so a connection that `fetch` kept open could
    // be one that died with the first.
    const headers = { connection: 'close' }
    return (await fetch(origin + path, { method: 'POST', body, headers })).status
  }
  const first = await start()
  expect(await send(first.origin, '/auth/sign-up')).toBe(200)
  expect(await send(first.origin, '/auth/reset')).toBe(200)
  const mails = join(folder, 'cloud', 'mail')
  // The mail may be written after the reset was answered. `waitFor` tries again while the folder
  // doesn't exist and `readdirSync` throws.
  const [mail = ''] = await vi.waitFor(() => readdirSync(mails))
  const [link = ''] = /http\S+/.exec(readFileSync(join(mails, mail), 'utf8')) ?? []
  const followed = async () => (await fetch(link, { headers: { connection: 'close' } })).status
  expect(await followed()).toBe(200)
  await first.close()
  const second = await start()
  expect(second.origin).toBe(first.origin)
  expect(await send(second.origin, '/auth/sign-in')).toBe(200)
  // Whoever had the port meanwhile may have been shown the link.
  expect(await followed()).toBe(404)
  await second.close()

  // With the kept port taken, the next start has to move to another one and still know the
  // account.
  const other = createServer()
  await listen(other, Number(new URL(first.origin).port), '127.0.0.1')
  const third = await start()
  expect(third.origin).not.toBe(first.origin)
  expect(await send(third.origin, '/auth/sign-in')).toBe(200)
  await third.close()
  other.close()
})

test('missing accounts are never replaced by none', async () => {
  const dataFolder = join(folder, 'cloud')
  const start = () => startCloud({ dataFolder, storesFolder: folder, embedded: true })
  // This start leaves the port file behind, by which later starts know that there must be tables.
  await (await start()).close()
  const tables = join(dataFolder, 'cloud.sqlite')
  renameSync(tables, `${tables}.away`)
  await expect(start()).rejects.toThrow('A file of Zarvo is missing.')
  // SQLite would take an empty file for a new database, so being there is not enough.
  writeFileSync(tables, '')
  await expect(start()).rejects.toThrow('A file of Zarvo is missing.')
  renameSync(`${tables}.away`, tables)
  await (await start()).close()
})

test('only the service beside an embedded cloud can add a person, and nobody locks that out', async () => {
  const cloud = await startCloud({
    dataFolder: join(folder, 'guarded'),
    storesFolder: folder,
    embedded: true,
    signUpKey: 'key',
  })
  const ask = async (path: string, headers: Record<string, string>, password = 'correct horse') => {
    const body = JSON.stringify({ email: 'ada@zarvo.example', password })
    return (await fetch(`${cloud.origin}/auth/${path}`, { method: 'POST', headers, body })).status
  }
  const own = { [COMPUTER_KEY_HEADER]: 'key' }
  expect(await ask('sign-up', {})).toBe(403)
  expect(await ask('sign-up', { [COMPUTER_KEY_HEADER]: 'guess' })).toBe(403)
  expect(await ask('sign-up', own)).toBe(200)
  // Each guess names another sender, from 0 to 39, and brings a wrong password of its own.
  const guess = (_: unknown, number: number) =>
    ask('sign-in', { 'x-forwarded-for': String(number) }, `guess ${number}`)
  const crowd = Promise.all(Array.from({ length: 40 }, guess))
  // The right password is sent with the key while the 40 guesses are under way, and may not be
  // held up by their limit.
  const [first] = await Promise.all([ask('sign-in', own), crowd])
  expect(first).toBe(200)
  expect(await crowd).toContain(429)
  // Asked again once the crowd has met the limit.
  expect(await ask('sign-in', own)).toBe(200)
  await cloud.close()
})

test('a cloud without an address for others is there for its own computer alone', async () => {
  const cloud = await startCloud({ dataFolder: join(folder, 'own'), storesFolder: folder, port: 0 })
  const ask = (host: string) =>
    fetch(`http://${host}:${new URL(cloud.origin).port}/auth/methods`).then(
      ({ ok }) => ok,
      () => false,
    )
  // Another address of the same computer, as its network has one.
  expect([await ask('127.0.0.1'), await ask('127.0.0.2')]).toEqual([true, false])
  await cloud.close()
})
