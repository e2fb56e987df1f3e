/*
 * Holds the parser to two outcomes: a valid command comes back equal to what went in, and anything
 * else throws, with a sentence of its own for a malformed store.
 */
import { expect, test } from 'vitest'
import { parseBackupCommand } from './backup-command.ts'

const restore = { type: 'restore', snapshot: 's', instanceId: 'i' }

test('commands come back with their own fields', () => {
  for (const command of [{ type: 'list' }, { type: 'snapshots', store: 'a/b/c' }, restore]) {
    expect(parseBackupCommand(command)).toEqual(command)
  }
})

// `a/b/c/d` has one segment more than the store pattern takes, and 4097 characters are one too
// many for a snapshot.
test.each([
  [null, 'Invalid backup command.'],
  [{ type: 'erase' }, 'Invalid backup command.'],
  [{ type: 'list', store: 'a/b' }, 'Invalid backup command.'],
  [{ type: 'snapshots', store: 'a/b/c/d' }, 'Invalid backup store.'],
  [{ type: 'snapshots', store: 'a/../b' }, 'Invalid backup store.'],
  [{ ...restore, snapshot: 'x'.repeat(4097) }, 'Invalid backup command.'],
  [{ ...restore, instanceId: '' }, 'Invalid backup command.'],
])('%j is refused', (command, sentence) => {
  expect(() => parseBackupCommand(command)).toThrow(sentence)
})
