/*
 * Checks that a policy's grants pass through unchanged when a manager is among them, and which
 * sentence each kind of bad grants gets.
 */
import { expect, it } from 'vitest'
import { parseContentGrants } from './grants.ts'

const tail = '__01hzxy0000000000000000000a'
const ana = `account:account${tail}`
const team = `teamspace:teamspace${tail}`

it('keeps a Manager', () => {
  const grants = { [ana]: 'manager', [team]: 'viewer' }
  // `toBe` asks for the same object, so the parser may not return a copy.
  expect(parseContentGrants(grants)).toBe(grants)
})

// Entries are checked in order, recipient before role: in the third case `Manager` fails by its
// capital before the bad recipient `x` is reached.
it.each<[unknown, string]>([
  [undefined, "A policy's grants are an object of recipients and roles."],
  [{}, 'A policy has between 1 and 500 grants.'],
  [{ [ana]: 'Manager', x: 'viewer' }, 'A grant gives a viewer, commenter, editor or manager role.'],
  [{ [`account:teamspace${tail}`]: 'viewer' }, 'A grant names a workspace, teamspace or account.'],
  [{ [ana]: 'editor' }, 'A policy keeps a Manager.'],
])('refuses %j', (grants, sentence) => {
  expect(() => parseContentGrants(grants)).toThrow(new Error(sentence))
})
