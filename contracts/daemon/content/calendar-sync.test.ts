/*
 * Checks that the parser of calendar sync commands copies valid commands, tidies the texts of an
 * OAuth app and refuses bad input with a set sentence. Two helpers build the connect commands, so
 * that a case states only what matters to it. Several refused commands have more than one fault
 * and thereby fix the order of the checks.
 */
import { describe, expect, it } from 'vitest'
import { parseCalendarSyncCommand } from './calendar-sync.ts'

/**
 * Passes as the ID of an account, a connection or a link, but not as a content ID, as the last
 * refusal shows.
 */
const id = '-'.repeat(36)
const item = '00000000-0000-4000-8000-000000000000'
const link = {
  type: 'link',
  accountId: id,
  calendarId: 'me@home',
  direction: 'two-way',
  publish: false,
}
const connect = (via: unknown, provider = 'google') => ({ type: 'connect', provider, via })
/**
 * The argument is spread last, so a case can replace the client ID too.
 */
const own = (app: object) => connect({ kind: 'own', clientId: 'client', ...app })

describe('calendar sync commands', () => {
  it.each([
    { type: 'state' },
    connect({ kind: 'connection', connectionId: id }),
    connect({ kind: 'zarvo' }),
    own({ clientSecret: 'secret' }),
    { type: 'remove-account', accountId: id },
    link,
    { type: 'update-link', linkId: id, publish: true, color: 'red' },
    { type: 'unlink', linkId: id },
    { type: 'place', id: item, linkId: null },
    { type: 'sync-now' },
    { type: 'sync-now', linkId: id },
  ])('copies %j', (command) => {
    const copy = parseCalendarSyncCommand(command)
    expect(copy).toStrictEqual(command)
    // Equal in content but a separate object, so later changes to the input's top level do not
    // reach the parsed command.
    expect(copy).not.toBe(command)
  })

  it('trims the texts of an OAuth app and leaves out an empty secret', () => {
    expect(parseCalendarSyncCommand(own({ clientId: ' client ', clientSecret: '' }))).toStrictEqual(
      own({}),
    )
  })

  // The type `toString` names a member that plain objects inherit, so it must not be found as a
  // command. An own app with an unknown provider and a blank secret is refused for the secret
  // first.
  it.each([
    [{ type: 'toString' }, 'Invalid calendar sync command.'],
    [{ type: 'state', now: true }, 'Invalid calendar sync command.'],
    [{ type: 'connect', provider: 'google' }, 'Invalid calendar sync command.'],
    [{ type: 'place', id: item }, 'Invalid calendar sync command.'],
    [connect({ kind: 'zarvo', clientId: 'client' }), 'Invalid calendar sync command.'],
    [connect([]), 'Choose how to sign in.'],
    [connect({ kind: 'connection', connectionId: '' }, 'other'), 'Unknown calendar provider.'],
    [connect({ kind: 'connection', connectionId: '' }), 'Invalid connection.'],
    [own({ clientId: 'a b' }), 'Enter the OAuth app’s client ID.'],
    [own({ clientId: 'a'.repeat(513) }), 'Enter the OAuth app’s client ID.'],
    [
      connect({ kind: 'own', clientId: '', clientSecret: ' ' }, 'other'),
      'Enter the OAuth app’s client secret.',
    ],
    [{ type: 'sign-in', accountId: id.slice(1) }, 'Invalid calendar account.'],
    [{ ...link, accountId: '', calendarId: '' }, 'Choose a calendar.'],
    [{ ...link, direction: 'out' }, 'Choose two-way or into Zarvo.'],
    [{ ...link, publish: 'true' }, 'Invalid calendar sync option.'],
    [{ type: 'update-link', linkId: '' }, 'Choose a calendar sync change.'],
    [{ type: 'update-link', linkId: id, color: 'mud' }, 'Choose a calendar color.'],
    [{ type: 'unlink', linkId: item.toUpperCase().replace('0', 'A') }, 'Invalid calendar link.'],
    [{ type: 'place', id, linkId: id }, 'Content identities must be opaque UUIDs.'],
  ])('refuses %j', (command, sentence) => {
    expect(() => parseCalendarSyncCommand(command)).toThrow(new Error(sentence))
  })
})
