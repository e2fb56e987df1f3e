/*
 * Checks that session keys and their references convert both ways, with one spelling for each
 * session, and that bare legacy ids gain a full key. The refusals are told apart by sentence: a
 * wrong shape, a broken percent encoding, or a reference that would not be written that way.
 */
import { describe, expect, it } from 'vitest'
import {
  agentSessionId,
  agentSessionRef,
  legacyOpenCodeSessionId,
  qualifyLegacySessionId,
} from './agents.ts'

const choose = 'Choose a valid agent session.'
const encoding = 'Invalid agent session encoding.'
const reference = 'Invalid agent session reference.'

describe('agent session keys', () => {
  it('reads back what it wrote', () => {
    // The native id holds a colon, which must be encoded, as a key is split at its colons into
    // exactly four pieces.
    const session = { provider: 'claude-code', backendId: 'local', nativeId: "a b:c+é!~*'()" }
    const key = agentSessionId(session)
    expect(key).toBe("agent:claude-code:local:a%20b%3Ac%2B%C3%A9!~*'()")
    expect(agentSessionRef(key)).toEqual(session)
  })

  // The prefix takes 18 characters, so 1984 more make 2002 and exceed the key limit of 2000, while
  // 513 fit the key but not the native id's limit of 512. The forms a%3ab and %21 decode well, yet
  // would be written as a%3Ab and !, so they are refused.
  it.each([
    ['agent:codex:local:a:b', choose],
    ['agent::local:a', choose],
    ['session:codex:local:a', choose],
    [`agent:codex:local:${'a'.repeat(1984)}`, choose],
    [undefined, choose],
    ['agent:codex:local:a%3', encoding],
    ['agent:codex:local:%FF', encoding],
    ['agent:codex:local:a%3ab', reference],
    ['agent:codex:local:a+b', reference],
    ['agent:codex:local:%21', reference],
    ['agent:co.dex:local:a', reference],
    ['agent:codex:local:a%09', reference],
    [`agent:codex:local:${'a'.repeat(513)}`, reference],
    ['agent:codex:local:\ud800', reference],
  ])('refuses %s', (key, sentence) => {
    expect(() => agentSessionRef(key)).toThrow(new Error(sentence))
  })

  it('writes no key that it could not read', () => {
    // The first id has an allowed length, but each character takes nine once encoded, giving 4626
    // in all. The other two hold half a surrogate pair.
    for (const nativeId of ['あ'.repeat(512), '\ud800', 'a\udc00']) {
      const session = { provider: 'codex', backendId: 'local', nativeId }
      expect(() => agentSessionId(session)).toThrow(new Error(reference))
    }
  })
})

describe('legacy session ids', () => {
  const backend = { provider: 'opencode', id: 'local' }

  it('bounds what counts as one', () => {
    expect(legacyOpenCodeSessionId(`ses${'a'.repeat(100)}`)).toBe(true)
    expect(['ses', `ses${'a'.repeat(101)}`, 7].some(legacyOpenCodeSessionId)).toBe(false)
  })

  it('qualifies them by the only OpenCode backend', () => {
    const backends = [backend, { provider: 'codex', id: 'other' }]
    expect(qualifyLegacySessionId('ses_1', backends)).toBe('agent:opencode:local:ses_1')
    // A full key is returned before the backends are looked at, so an empty list does no harm.
    expect(qualifyLegacySessionId('agent:codex:local:a', [])).toBe('agent:codex:local:a')
    // With no OpenCode backend, or with two, the legacy id's owner cannot be determined.
    for (const unclear of [[], [backend, backend]]) {
      expect(() => qualifyLegacySessionId('ses_1', unclear)).toThrow('Restore the original')
    }
  })
})
