/*
 * Tests the naming rules and small checks that the command families share. The first group covers
 * ids and the texts built from them: item links, grant recipients and record kinds. The second
 * covers checks on values, and the date on which a deleted Desk may be erased. Most cases sit
 * right at a limit or differ from a valid value in one detail.
 */
import { describe, expect, it } from 'vitest'
import {
  base64Bytes,
  contentId,
  contentLinkTarget,
  contentPurgeAt,
  isGrantRecipient,
  isRecordKind,
  reference,
  text,
  title,
} from './identity.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const tail = '01hzxy0000000000000000000a'.slice(0, 26)

describe('content identities', () => {
  it('accepts only lowercase version-4 UUIDs', () => {
    expect(contentId(id)).toBe(id)
    // The replacements turn the version digit to 1 and the variant digit to `c`, outside `[89ab]`;
    // each leaves the rest of the id valid.
    for (const refused of [id.toUpperCase(), id.replace('-4', '-1'), id.replace('-8', '-c'), 7]) {
      expect(() => contentId(refused)).toThrow('Content identities must be opaque UUIDs.')
    }
  })

  it('reads the target of item links alone', () => {
    expect(contentLinkTarget(`zarvo:${id}`)).toBe(id)
    for (const other of [`zarvo:${id.toUpperCase()}`, `zarvo:account__${tail}`, 'zarvo:agent__a']) {
      expect(contentLinkTarget(other)).toBeUndefined()
    }
  })

  it('matches a grant recipient to the kind of its id', () => {
    expect(isGrantRecipient(`account:account__${tail}`)).toBe(true)
    expect(isGrantRecipient(`account:teamspace__${tail}`)).toBe(false)
    // Dropping one character and adding `l` keeps the length at 26, so the refusal rests on the
    // alphabet alone, which has no `i`, `l`, `o` or `u`.
    expect(isGrantRecipient(`account:account__${tail.slice(1)}l`)).toBe(false)
  })

  it('bounds plugin record kinds', () => {
    // A plugin word is one letter and up to 63 more characters, and a type one letter and up to
    // 31, so this kind is the longest allowed.
    const word = 'a'.repeat(64)
    expect(isRecordKind(`plugin:${word}.${word}/${'b'.repeat(32)}`)).toBe(true)
    for (const refused of ['plugin:one/type', 'plugin:a.B/type', 'plugin:a.b/1type']) {
      expect(isRecordKind(refused)).toBe(false)
    }
  })
})

describe('shared checks', () => {
  it('refuses a version where none is meant, and asks for one where it is', () => {
    const versioned = { storeId: id, resourceId: id, versionId: id }
    expect(() => reference(versioned)).toThrow('Unsupported content fields.')
    // With `versioned` set the missing key passes the key check, which refuses only extra keys;
    // `contentId` then throws on undefined.
    expect(() => reference({ storeId: id, resourceId: id }, true)).toThrow('opaque UUIDs')
  })

  it('bounds texts and keeps their white space', () => {
    text('', 240)
    text('\t\n', 240)
    expect(() => text('a'.repeat(241), 240)).toThrow('Content text must contain 0–240 characters.')
    expect(() => text('a\0b', 240)).toThrow()
    for (const blank of ['  ', '\u3000', undefined]) {
      expect(() => title(blank)).toThrow('Content text must contain 1–240 characters.')
    }
  })

  it('checks large base64 payloads without recursion', () => {
    const limit = 8 * 1024 * 1024
    const update = (value: string) => base64Bytes(value, limit, 'A document update')
    // 8 MiB is 8,388,608 bytes, or 2,796,203 groups of three once rounded up, hence 11,184,812
    // characters. The first refused value is one group of four longer.
    update('A'.repeat(11_184_812))
    for (const refused of ['A'.repeat(11_184_816), '', 'AAA', 'A=AA', 'A===']) {
      expect(() => update(refused)).toThrow('A document update must be base64 (8192 KiB maximum).')
    }
  })

  it('purges thirty days after the deletion', () => {
    expect(contentPurgeAt({ deletedAt: '2025-01-01T00:00:00.000Z' })?.toISOString()).toBe(
      '2025-01-31T00:00:00.000Z',
    )
    expect(contentPurgeAt({})).toBeUndefined()
    // An unreadable date gives no finite instant, so the result is undefined and not an invalid
    // `Date`.
    expect(contentPurgeAt({ deletedAt: 'soon' })).toBeUndefined()
  })
})
