/*
 * Tests who ends up trusted in a keyring, and how strict its records and removals are about their
 * form. The trust tests share one short chain signed at load: root signs itself, root lets phone
 * in, phone lets tablet in, and thief stays outside. Each case hands a list of these records, or
 * altered copies, to `verifyKeyring` and compares the result as a string of initials. The later
 * tests break one written rule at a time and look for the message that refuses it.
 */
import type { SignedRecord } from '@zarvo/contracts/relay'
import { describe, expect, it } from 'vitest'
import { fromBase64url, fromUtf8, toBase64url, utf8 } from './encoding.ts'
import { verifyKeyring } from './keyring.ts'
import { canonicalEntry, type KeyringEntry, readKeyringRecord } from './keyring-entries.ts'
import {
  checkRemoval,
  type KeptKey,
  type KeyringRemoval,
  removalKeep,
  signKeyringRemoval,
} from './keyring-removals.ts'
import { keyringRecordHash } from './signed-record.ts'
import { testAccount, type TestKey, testKey, testRecord } from './testing.ts'

const [root, phone, tablet, thief] = [1, 2, 3, 4].map(testKey) as [
  TestKey,
  TestKey,
  TestKey,
  TestKey,
]
/**
 * Thief is `h`, as `t` already stands for tablet.
 */
const names = new Map([root, phone, tablet, thief].map((key, at) => [key.fingerprint, 'rpth'[at]!]))

/**
 * The same object passed twice is what makes `testRecord` write a genesis entry; with two
 * different keys it writes a member.
 */
const genesis = await testRecord(root, root)
const phoneRecord = await testRecord(phone, root)
const tabletRecord = await testRecord(tablet, phone)

function removal(removed: TestKey[], by: TestKey, keep: KeptKey[] = []): Promise<SignedRecord> {
  const content: KeyringRemoval = {
    v: 1,
    kind: 'removal',
    accountId: testAccount,
    removed: removed.map(({ fingerprint }) => fingerprint),
    keep,
    by: by.fingerprint,
    at: '2026-01-02T03:04:05.678Z',
  }
  return signKeyringRemoval(content, by.sign, by.publicKey)
}

/** The initials of who is trusted, in the order of trust. */
function trusted(records: SignedRecord[], removed: TestKey[] = [], removals: SignedRecord[] = []) {
  const keys = verifyKeyring({
    records,
    anchor: root.fingerprint,
    accountId: testAccount,
    removed: removed.map(({ fingerprint }) => fingerprint),
    removals,
  })
  // A map keeps the order of insertion, so the string also tests the order: `rpt` means that phone
  // was trusted before tablet.
  return [...keys.keys()].map((fingerprint) => names.get(fingerprint)).join('')
}

describe('who is trusted', () => {
  it('is whoever a trusted key let in, in whatever order the records come', async () => {
    // Tablet's body under phone's signature: it names phone as its signer, but phone never signed
    // it.
    const forged = { ...tabletRecord, signature: phoneRecord.signature }
    const stranger = await testRecord(thief, thief, { kind: 'genesis' })
    const elsewhere = await testRecord(thief, root, { accountId: `account__${'1'.repeat(26)}` })
    // Tablet comes first here and has to wait, as phone is not trusted yet. The first pass adds
    // phone, the second tablet, and a third adds nobody and ends the loop.
    expect(trusted([tabletRecord, phoneRecord, genesis])).toBe('rpt')
    expect(trusted([genesis, forged, phoneRecord])).toBe('rp')
    expect(trusted([genesis, forged, phoneRecord, tabletRecord])).toBe('rpt')
    // A genesis counts only for the anchor's fingerprint, and records of another account are
    // dropped before any signature is checked.
    expect(trusted([genesis, stranger, elsewhere])).toBe('r')
    expect(trusted([phoneRecord, tabletRecord])).toBe('')
    expect(trusted([{ ...genesis, signature: phoneRecord.signature }, phoneRecord])).toBe('')
  })

  it('leaves with the key that let it in, unless a removal keeps it', async () => {
    const records = [genesis, phoneRecord, tabletRecord]
    const keepPhone = [{ fingerprint: phone.fingerprint, record: keyringRecordHash(phoneRecord) }]
    // Names phone with the hash of root's record. A kept key needs both to match, so this one
    // keeps nobody.
    const keepOther = [{ fingerprint: phone.fingerprint, record: keyringRecordHash(genesis) }]
    const all = verifyKeyring({ records, anchor: root.fingerprint, accountId: testAccount })
    const keepAll = removalKeep(all, [phone.fingerprint])

    expect(trusted(records, [root])).toBe('')
    expect(trusted(records, [phone])).toBe('r')
    expect(trusted(records, [phone], [await removal([phone], root, keepAll)])).toBe('rt')
    // Without root no chain can start, so phone is trusted by the keep list alone. Tablet then
    // follows by its ordinary record, which phone signed.
    expect(trusted(records, [root], [await removal([root], phone, keepPhone)])).toBe('pt')
    expect(trusted(records, [root], [await removal([root], phone, keepOther)])).toBe('')
    // Who is out decides nothing any more, except about itself.
    expect(trusted(records, [root, tablet], [await removal([root], tablet, keepPhone)])).toBe('')
    expect(trusted(records, [root], [await removal([root], root, keepPhone)])).toBe('pt')
    // Nor does who never was in, or a removal that somebody else signed.
    expect(trusted(records, [root], [await removal([root], thief, keepPhone)])).toBe('')
    const forged = { ...(await removal([root], phone, keepPhone)), signature: genesis.signature }
    expect(trusted(records, [root], [forged])).toBe('')
  })
})

it('reads a record in its one written form only', async () => {
  const { entry } = readKeyringRecord(phoneRecord)
  // The old signature stays on the new body. The pattern below asks for a complaint about the
  // form, so one about the signature would not pass.
  const write = (text: string) => ({ ...phoneRecord, body: toBase64url(utf8(text)) })
  const text = fromUtf8(fromBase64url(phoneRecord.body, ''))
  // Moves `v` to the end: the same members and values in another order.
  const { v, ...rest } = entry
  expect(canonicalEntry(entry)).toBe(text)
  for (const other of [
    JSON.stringify({ ...rest, v }),
    text.replace(':', ': '),
    text.replace('{', '{"more":1,'),
    `\uFEFF${text}`,
  ]) {
    expect(() => readKeyringRecord(write(other)), other).toThrow(
      /canonical form|Not a keyring record/,
    )
  }
  const broken: [Partial<KeyringEntry>, string][] = [
    [{ kind: 'genesis' }, 'A genesis entry is an environment that signs itself'],
    [{ role: 'environment' }, 'Not a keyring entry'],
    [{ label: 'l'.repeat(121) }, 'Not a keyring entry'],
    [{ at: 'soon' }, 'Not a keyring entry'],
  ]
  for (const [fields, sentence] of broken) {
    await expect(testRecord(phone, root, fields)).rejects.toThrow(sentence)
  }
  const by = { by: phone.fingerprint }
  await expect(testRecord(phone, root, by)).rejects.toThrow('The entry names another signer')
})

it('bounds what a removal holds', async () => {
  // 43 characters is the length of 32 bytes in base64url, as a fingerprint has. Without the first
  // there are 1000, which pass; all 1001 do not.
  const prints = Array.from({ length: 1001 }, (_, at) => String(at).padStart(43, '0'))
  const content = {
    v: 1,
    kind: 'removal',
    accountId: testAccount,
    removed: prints.slice(1),
    keep: [],
    by: root.fingerprint,
    at: '2026-01-02T03:04:05.678Z',
  }
  expect(checkRemoval(content).removed).toHaveLength(1000)
  expect(() => checkRemoval({ ...content, removed: prints })).toThrow('Not a keyring removal')
  // 500 kept keys of 86 characters each, 43,000 before any JSON around them.
  const kept = prints.slice(1, 501).map((fingerprint) => ({ fingerprint, record: fingerprint }))
  await expect(removal([phone], root, kept)).rejects.toThrow('The removal keeps too many keys')
  const both = [{ fingerprint: phone.fingerprint, record: phone.fingerprint }]
  await expect(removal([phone], root, both)).rejects.toThrow('keeps none of the keys it removes')
})
