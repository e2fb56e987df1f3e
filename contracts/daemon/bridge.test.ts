/*
 * Pins down identifiers that pages and the shell exchange: channel names must not collide, and
 * folder sessions, Desk names and plugin ids must keep their exact form. The refused sessions
 * start from one valid session and spoil a single field, so a failure points at one rule.
 */
import { describe, expect, it } from 'vitest'
import { SHELL_IPC, TERMINAL_IPC, clientPluginId } from './bridge.ts'
import { assertFolderSession, isDaemonFolderSession, workId } from './daemon-folder.ts'
import { IPC } from './workspace-calls.ts'

const session = {
  daemonFolderId: 'a1'.repeat(32),
  generation: '1b4e28ba-2fa1-4bd2-883f-0016d3cca427',
}

it('gives every method a channel of its own', () => {
  // `SHELL_IPC` is nested by family, so its values are spread to stand beside the other two maps;
  // a name used twice makes the set smaller than the list.
  const families = [IPC, TERMINAL_IPC, ...Object.values(SHELL_IPC)]
  const channels = families.flatMap((family) => Object.values<string>(family))
  expect(new Set(channels).size).toBe(channels.length)
})

describe('folder sessions', () => {
  it.each([
    ['an upper-case generation', { generation: session.generation.toUpperCase() }],
    ['another UUID version', { generation: session.generation.replace('-4', '-1') }],
    ['another UUID variant', { generation: session.generation.replace('-8', '-c') }],
    ['a short folder id', { daemonFolderId: session.daemonFolderId.slice(1) }],
    ['a long folder id', { daemonFolderId: `${session.daemonFolderId}a` }],
  ])('refuses %s', (_, change) => {
    expect(isDaemonFolderSession({ ...session, ...change })).toBe(false)
  })

  it('lets only the live session through', () => {
    assertFolderSession(session, { ...session, other: 1 })
    const replaced = { ...session, daemonFolderId: 'b2'.repeat(32) }
    for (const given of [null, undefined, replaced]) {
      expect(() => assertFolderSession(session, given)).toThrow('Folder session changed')
    }
  })
})

it('names Desks so that they can be directories', () => {
  // Eighty characters still pass and 81 do not; `constructor` and `__proto__` are refused although
  // their characters are allowed, being names that plain objects inherit.
  expect(['Ab_-1', 'a'.repeat(80)].every(workId)).toBe(true)
  expect(['constructor', '__proto__', 'a'.repeat(81), '', '..', 'a/b', 7].some(workId)).toBe(false)
})

it('reads plugin ids of two words', () => {
  expect(clientPluginId('acme.decision-log')).toBe(true)
  for (const refused of ['acme', 'acme.log.two', 'Acme.log', 'acme.1log', '-acme.log']) {
    expect(clientPluginId(refused)).toBe(false)
  }
})
