/*
 * Tests how import commands are parsed into clean copies and which sentence refuses a bad one. The
 * copies drop unknown keys, trim titles and instructions, and list a repeated conversation once.
 * The fixtures below are valid commands, and most cases spread one of them and change a single
 * field, so the expected sentence belongs to that field.
 */
import { describe, expect, it } from 'vitest'
import { parseImportCommand } from './imports.ts'

/**
 * An uppercase version-1 UUID: run and scan ids may be of this form, while the ids inside `work`
 * must be lowercase version 4, so this one is refused as a `workId`.
 */
const id = '1B4E28BA-2FA1-11D2-883F-0016D3CCA427'
const contentId = '00000000-0000-4000-8000-000000000000'
const session = (name: number | string) => `agent:codex:local:${name}`
const sessions = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => session(from + index))

/**
 * The padded title and the doubled conversation are there to be tidied by the parser.
 */
const proposal = { id: 'one', title: ' Garden ', conversations: [session(1), session(1)] }
const propose = {
  type: 'propose',
  runId: id,
  scanId: id,
  backendId: 'codex',
  proposals: [proposal],
}
const work = { storeId: contentId, workId: contentId }
const connect = { type: 'connect', scanId: id, conversations: [session(1), session(1)], work }
const note = { text: 'one\n\ttwo', sources: [session(1)] }
const overview = { goal: 'Plant it.', notes: [note] }
const drafted = (draft: unknown) => ({ ...propose, proposals: [{ ...proposal, overview: draft }] })

describe('import commands', () => {
  it.each([
    [{ type: 'history', later: 1 }, { type: 'history' }],
    [
      { type: 'history', days: 365 },
      { type: 'history', days: 365 },
    ],
    [
      { ...propose, instruction: ' Merge them. ', proposals: [{ ...proposal, folders: ['/a'] }] },
      {
        ...propose,
        instruction: 'Merge them.',
        proposals: [{ id: 'one', title: 'Garden', conversations: [session(1)], folders: [] }],
      },
    ],
    [connect, { ...connect, conversations: [session(1)] }],
    [
      { type: 'cancel', runId: id },
      { type: 'cancel', runId: id },
    ],
  ])('copies %j', (command, copy) => {
    // `toStrictEqual` also fails on keys that are present but undefined, so an absent `days` or
    // `instruction` must be left out of the copy.
    expect(parseImportCommand(command)).toStrictEqual(copy)
  })

  // The note's line break and tab must survive, unlike the spaces around a title.
  it('keeps an Overview draft as it was written', () => {
    const copy = parseImportCommand(drafted({ ...overview, later: 1 }))
    expect(copy).toMatchObject({ proposals: [{ overview }] })
  })

  // `constructor` is a name that plain objects inherit, so finding it on a lookup table must not
  // make it a known type. A blank instruction is refused, not taken as absent.
  it.each<[unknown, string]>([
    [[], 'Invalid import command.'],
    [{ type: 'constructor' }, 'Unknown import command.'],
    [{ type: 'history', days: 0 }, 'Read between 1 and 365 days of history.'],
    [{ type: 'history', days: 366 }, 'Read between 1 and 365 days of history.'],
    [{ type: 'history', days: 2.5 }, 'Read between 1 and 365 days of history.'],
    [{ ...propose, backendId: 'co.dex' }, 'Invalid proposal run.'],
    [{ ...propose, proposals: [] }, 'Propose between 1 and 20 Desks.'],
    [{ ...propose, instruction: '  ' }, 'Write an instruction of at most 500 characters.'],
    [{ ...propose, proposals: [{ ...proposal, conversations: [] }] }, 'Invalid import proposal.'],
    [drafted(null), 'Invalid Overview draft.'],
    [drafted({ ...overview, notes: Array(6).fill(note) }), 'Invalid Overview draft.'],
    [drafted({ ...overview, notes: [{ ...note, text: '\x07' }] }), 'Invalid Overview note.'],
    [{ ...connect, conversations: ['ses_1'] }, 'Choose the conversations to connect.'],
    [{ ...connect, work: { ...work, title: '' } }, 'Unsupported execution fields.'],
    [{ ...connect, work: { ...work, workId: id } }, 'Content identities must be opaque UUIDs.'],
    [{ type: 'cancel', runId: 'one' }, 'Invalid proposal run.'],
  ])('refuses %j', (command, sentence) => {
    // An `Error` as the expectation compares the whole message, where a string would match any
    // part of it.
    expect(() => parseImportCommand(command)).toThrow(new Error(sentence))
  })

  it('bounds the conversations of a whole run', () => {
    const full = Array.from({ length: 20 }, (_, index) => ({
      ...proposal,
      conversations: sessions(index * 20, 20),
    }))
    parseImportCommand({ ...propose, proposals: full })
    // Still 20 proposals, but 19 × 20 + 21 = 401 conversations against the 400 that just passed.
    // Session 20 is in two proposals, so the bound counts each proposal's list and not the
    // distinct sessions of the run.
    const over = [...full.slice(1), { ...proposal, conversations: sessions(0, 21) }]
    expect(() => parseImportCommand({ ...propose, proposals: over })).toThrow(
      'Too many conversations for one proposal run.',
    )
  })
})
