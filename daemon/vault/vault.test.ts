/*
 * Runs the vault on the files of a test context, partly through the module's handler, as a window
 * would, and partly through openVault itself. Every test starts with a new context and a clock
 * that stands still until the test moves it. A vault remembers the key it has read, so the tests
 * that take the key away open further vaults on the same folder. The keychain is an object in
 * memory, but the key fetched from it lies in the environment data of the thread, which outlives a
 * context and has to be cleared.
 */
import { createCipheriv, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setEnvironmentData } from 'node:worker_threads'
import type { VaultAnswer } from '@zarvo/contracts/daemon/vault'
import { openDatabase } from '@zarvo/sqlite/database'
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest'
import { testContext, type TestContext } from '../test/context.ts'
import { vaultModule } from './host-module.ts'
import { openVault } from './index.ts'
import { fetchKey, type Keychain } from './keychain.ts'

let context: TestContext
let now: Date
beforeEach(() => {
  now = new Date('2026-05-01T10:00:00Z')
  // Reads the variable at each call, so assigning `now` also moves the time of a vault that is
  // already open.
  context = testContext({ now: () => now })
})
afterEach(() => context.remove())

/**
 * Starts the module anew for each command. Since this function is async, a refusal that the
 * handler throws arrives as a rejected promise.
 */
async function ask(argument: object): Promise<VaultAnswer> {
  const module = await vaultModule(context)({ tell: () => undefined, moved: () => undefined })
  const signal = new AbortController().signal
  return module.handlers?.vault?.({ client: 'window', argument, signal }) as VaultAnswer
}

test('what people add is listed, used by reference and changed, and never given back', async () => {
  const value = { type: 'secret', value: 'lin_api_123\n' }
  await ask({ type: 'create', label: '  Linear  ', value })
  const login = { type: 'login', username: 'ana', password: 'hunter2' }
  const { items, protection } = await ask({ type: 'create', label: 'Mail', value: login })
  const addedAt = now.toISOString()
  expect(protection).toEqual({ kind: 'file' })
  expect(items).toMatchObject([
    { type: 'secret', label: 'Linear', usedBy: [], addedAt, deviceOnly: false },
    { type: 'login', label: 'Mail' },
  ])
  expect(JSON.stringify(items)).not.toMatch(/lin_api|hunter2/)

  const [{ id }, { id: mail }] = items as [VaultAnswer['items'][0], VaultAnswer['items'][0]]
  const vault = context.use(openVault)
  expect(JSON.parse(vault.secret(mail) ?? '')).toEqual({ username: 'ana', password: 'hunter2' })
  // A day later, so that the time of use can be told from `addedAt`.
  now = new Date('2026-05-02T10:00:00Z')
  // The line break at the end went when the command was parsed; the vault itself stores text as it
  // is given.
  expect(vault.secret(id, { kind: 'connection', id: '1', label: 'Issues' })).toBe('lin_api_123')
  await ask({ type: 'replace', id, value: { type: 'secret', value: 'lin_api_456' } })
  expect(vault.secret(id)).toBe('lin_api_456')
  await expect(ask({ type: 'replace', id, value: login })).rejects.toThrow('another kind')
  const renamed = await ask({ type: 'rename', id, label: 'Linear, work' })
  // Replacing updates the row in place. Were it deleted and inserted again, the cascade would take
  // its uses along, and `addedAt` would be new.
  expect(renamed.items[0]).toMatchObject({
    label: 'Linear, work',
    usedBy: [{ label: 'Issues' }],
    addedAt,
    lastUsedAt: now.toISOString(),
  })
  expect((await ask({ type: 'remove', id })).items).toMatchObject([{ id: mail }])
  await expect(ask({ type: 'rename', id, label: 'x' })).rejects.toThrow('not in the vault')
})

test('the service’s own items are listed as far as people know them, and stay until they sign out', async () => {
  const vault = context.use(openVault)
  vault.keep('zarvo-session', 'session', 'ana@example.com')
  // This name is no item type, so the item counts as the service's own: items() leaves it out, and
  // changing it is refused as if it did not exist.
  vault.keep('cloud-sign-up', 'key')
  const { items } = await ask({ type: 'list' })
  expect(items).toMatchObject([
    { type: 'zarvo-session', label: 'ana@example.com', deviceOnly: true },
  ])
  await expect(ask({ type: 'remove', id: 'zarvo-session' })).rejects.toThrow('Sign out')
  await expect(ask({ type: 'remove', id: 'cloud-sign-up' })).rejects.toThrow('not in the vault')
})

test('no file holds a value, and a value cannot pass for another', async () => {
  const vault = context.use(openVault)
  vault.keep('zarvo-session', 'the-session')
  vault.keep('sync-device', 'the-device')
  const { folder } = context.system
  const database = openDatabase(folder.vault, ['', ''])
  // Both rows now hold the same sealed bytes. They were sealed for the owner
  // ["sync-device","sync-device"], so they open for that item and fail authentication for the
  // session.
  database.run(`UPDATE items SET value = (SELECT value FROM items WHERE id = 'sync-device')`)
  database.close()
  expect(vault.secret('sync-device')).toBe('the-device')
  expect(vault.secret('zarvo-session')).toBeUndefined()
  for (const name of readdirSync(folder.root, { recursive: true, encoding: 'utf8' })) {
    if (!/vault/.test(name)) continue
    // With latin1 each byte becomes one character, so plain text would be found in binary files
    // too.
    expect(readFileSync(join(folder.root, name), 'latin1')).not.toMatch(/the-(session|device)/)
  }
})

test('without its key the vault still lists its items, and takes new ones', async () => {
  const { folder } = context.system
  const vault = context.use(openVault)
  vault.keep('zarvo-session', 'before')
  renameSync(folder.vaultKey, `${folder.vaultKey}.away`)

  // The first vault still has the key in memory and would not notice that the file is gone.
  const next = openVault(context)
  expect(next.secret('zarvo-session')).toBeUndefined()
  expect(next.items()).toHaveLength(1)
  // Reading never draws a key; only sealing does.
  expect(readdirSync(folder.root)).not.toContain('vault.key')
  renameSync(`${folder.vaultKey}.away`, folder.vaultKey)
  // No key was found before, so none is remembered, and the same vault looks for the file again.
  expect(next.secret('zarvo-session')).toBe('before')
  next.close()

  // One that cannot be read is not drawn anew: all that it opens would be lost.
  rmSync(folder.vaultKey)
  // A folder in the key's place fails with EISDIR. Only ENOENT counts as a missing key, so sealing
  // throws before the row is touched.
  mkdirSync(folder.vaultKey)
  const blind = openVault(context)
  expect(() => blind.keep('zarvo-session', 'after')).toThrow('EISDIR: illegal operation')
  blind.close()

  rmSync(folder.vaultKey, { recursive: true })
  const last = openVault(context)
  last.keep('zarvo-session', 'after')
  expect(last.secret('zarvo-session')).toBe('after')
  last.close()
})

test('the key moves into a keychain that keeps it, and its file stands in while that is away', async () => {
  const { system } = context
  const files = () => readdirSync(system.folder.root)
  const forget = () => setEnvironmentData('zarvo:vault-key', undefined)
  // Registered at once, so that the key does not reach later tests even when this one fails.
  onTestFinished(forget)
  const before = context.use(openVault)
  before.keep('zarvo-session', 'one')
  let secret: Uint8Array | null = null
  const keychain: Keychain = {
    name: 'Keychain',
    getSecret: async () => secret,
    setSecret: async (given) => void (secret = given),
  }
  // The copies still share `secret`, so what one call stores the next one finds.
  const fetched = (more: Partial<Keychain> = {}) =>
    fetchKey(system, async () => ({ ...keychain, ...more }))

  // One that loses what it is given is of no use.
  expect(await fetched({ getSecret: async () => null })).toBeUndefined()
  // The key was handed over but did not come back when read again, so the file stays.
  expect(files()).toContain('vault.key')
  // The round before did store the key. It is found now, equals the one in the file, and the file
  // goes.
  expect(await fetched()).toBe('Keychain')
  expect(files()).not.toContain('vault.key')
  const next = openVault(context)
  expect(next.secret('zarvo-session')).toBe('one')
  next.close()

  forget()
  expect(await fetched({ getSecret: () => Promise.reject(new Error('locked')) })).toBeUndefined()
  const alone = openVault(context)
  expect(alone.secret('zarvo-session')).toBeUndefined()
  // With neither a fetched key nor a file, this draws a second key into a new file.
  alone.keep('sync-device', 'two')
  alone.close()

  // The keychain still has the first key. The file holds a different one, so it is not removed.
  expect(await fetched()).toBe('Keychain')
  const last = openVault(context)
  expect(last.secret('zarvo-session')).toBe('one')
  // The fetched key fails on this value, and unsealing goes on to the key in the file.
  expect(last.secret('sync-device')).toBe('two')
  last.close()
})

test('a vault of the version before keeps what it holds', () => {
  const { folder } = context.system
  const key = randomBytes(32)
  writeFileSync(folder.vaultKey, key)
  const old = openDatabase(folder.vault, [
    'CREATE TABLE items (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT;',
  ])
  for (const name of ['zarvo-session', 'retired']) {
    const nonce = randomBytes(12)
    // Values used to be sealed for the bare name, where the owner is now type and id as JSON. The
    // migration therefore has to open each one and seal it again.
    const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(Buffer.from(name))
    const sealed = [cipher.update(`kept as ${name}`, 'utf8'), cipher.final()]
    const value = Buffer.concat([nonce, cipher.getAuthTag(), ...sealed])
    old.run('INSERT INTO items VALUES (?, ?)', name, value)
  }
  old.close()
  const vault = context.use(openVault)
  expect(vault.secret('zarvo-session')).toBe('kept as zarvo-session')
  // The migration renames `retired`, and the new name is no item type, so the value can be read
  // but is not listed.
  expect(vault.secret('ended-sessions')).toBe('kept as retired')
  expect(vault.items()).toMatchObject([{ type: 'zarvo-session' }])
})

// The second entry is a part of the expected message. The `grant` command gets through parsing and
// is refused by the module's own switch.
test.each([
  [{ type: 'create', label: ' ', value: { type: 'secret', value: 'x' } }, 'name'],
  [{ type: 'create', label: 'x'.repeat(81), value: { type: 'secret', value: 'x' } }, 'name'],
  [{ type: 'create', label: 'x', value: { type: 'secret', value: ' \n' } }, 'Enter'],
  [{ type: 'create', label: 'x', value: { type: 'oauth-grant', value: 'x' } }, 'Enter'],
  [{ type: 'grant', id: 'x', target: 'opencode', granted: true }, 'lent'],
  [{ type: 'list', more: 1 }, 'Invalid'],
])('the vault refuses %o', async (command, reason) => {
  await expect(ask(command)).rejects.toThrow(reason)
})
