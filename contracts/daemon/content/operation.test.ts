/*
 * Checks how parseContentOperation accepts, copies and refuses operations, down to the exact
 * sentence of a refusal. A builder wraps commands in a well-formed envelope, so a case needs to
 * spell out little beyond its fault. The parser stops at the first fault it meets, so several
 * expectations also pin the order of its checks: envelope fields, identities, revisions, number of
 * commands, the commands one by one, and total size last. Type lists imported from the command
 * families keep the recognition test in step with them.
 */
import { describe, expect, it } from 'vitest'
import { BASES_COMMAND_TYPES } from './bases.ts'
import { CALENDAR_COMMAND_TYPES } from './calendar.ts'
import { COMMENT_COMMANDS } from './comments.ts'
import { AGENT_COMMAND_TYPES } from './desk-agent.ts'
import { parseContentOperation } from './operation.ts'
import { RELATION_COMMANDS } from './relations.ts'
import { TASK_COMMAND_TYPES } from './task-commands.ts'
import { WEB_LINK_COMMAND_TYPES } from './web-links.ts'
import { WORK_VIEW_COMMAND_TYPES } from './work-views.ts'
import { contentDocument } from './rich-document.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const other = '9b1deb4d-3b7d-4bad-9bdd-2b0d7b3dcb6d'
/**
 * Follows a prefix to form a prefixed ID. The same tail after `workspace` is refused further down
 * where a teamspace is asked for, so the prefix matters.
 */
const tail = '__01hzxy0000000000000000000a'
const place = { storeId: id, resourceId: other }
const document = contentDocument('One\n\nTwo')
const teamspace = { id: `teamspace${tail}`, policyId: other }
const upload = { mediaType: 'text/plain', base64: 'QQ==' }

/**
 * Takes unknown commands so that broken ones, even null, compile. The revisions hold both
 * permitted forms, a whole number from 1 and null. Called without commands, it yields an empty
 * list, which is itself refused.
 */
const operation = (...commands: unknown[]) => ({
  operationId: id,
  storeId: other,
  revisions: { [id]: 1, [other]: null },
  commands,
})

describe('content operations', () => {
  it('answers a separate copy of every command that a store knows', () => {
    // The page title keeps its outer spaces in the expected result: the parser checks commands but
    // returns them as they were sent.
    const sent = operation(
      { type: 'create-work', id, title: 'Garden', teamspace, container: 'base' },
      { type: 'create-page', id, parentId: other, title: ' Beds ', document, policyId: id },
      { type: 'create-file', id, parentId: other, title: 'a.txt', upload },
      { type: 'create-shortcut', id, parentId: other, target: place, place },
      { type: 'label-canvas-connection', id, connectionId: other, label: '' },
      { type: 'move', id, destination: place, share: true },
      { type: 'restrict', id, policyId: other, grants: { [`account:account${tail}`]: 'manager' } },
      { type: 'create-record', id, parentId: other, kind: 'plugin:a.b/bed', fields: {} },
      { type: 'set-icon', id, icon: { name: 'leaf' } },
      { type: 'delete-comment', id },
      { type: 'remove-relation', id },
    )
    // Taken before parsing, so a parser that altered its input would fail the comparisons too.
    const before = structuredClone(sent)
    const parsed = parseContentOperation(sent)
    expect(parsed).toEqual(before)
    // Equality alone would hold if the parser returned the very same object. Emptying the answer's
    // list and finding the sent one still full shows that they are separate.
    parsed.commands.length = 0
    expect(sent).toEqual(before)
  })

  it('knows every type of every family', () => {
    const types = [
      ...TASK_COMMAND_TYPES,
      ...CALENDAR_COMMAND_TYPES,
      ...RELATION_COMMANDS,
      ...COMMENT_COMMANDS,
      ...BASES_COMMAND_TYPES,
      ...WORK_VIEW_COMMAND_TYPES,
      ...WEB_LINK_COMMAND_TYPES,
      ...AGENT_COMMAND_TYPES,
    ]
    // Without its fields a command is refused by its own family, which no longer calls it unknown.
    for (const type of types) {
      // Stays empty if nothing is thrown, which fails the match below, so a command accepted by
      // mistake is noticed as well.
      let problem = ''
      try {
        parseContentOperation(operation({ type, id, unknown: true }))
      } catch (error) {
        problem = String(error)
      }
      // A type that no family owns would give "Unknown content command.", which this pattern does
      // not match. The second argument names the failing type in the report.
      expect(problem, type).toMatch(/^Error: (Unsupported|Invalid)/)
    }
  })

  it('ties events to outside calendars for the sync writer alone', () => {
    const linked = operation({ type: 'set-calendar-external', id, external: null })
    expect(parseContentOperation(linked, { sync: true })).toEqual(linked)
    // Without `sync` the option defaults to false, and the command falls through to the same
    // refusal as an unknown type.
    expect(() => parseContentOperation(linked)).toThrow('Unknown content command.')
  })

  // The first rows have no commands either, yet hear about their fields or revisions, because the
  // count is checked later. Revisions start at 1, and 2 ** 53 is one past the largest safe
  // integer. 257 commands are one too many. `fly` without an id fails on its identity before its
  // type is looked at, and `constructor`, a name plain objects inherit, must not pass for a known
  // type.
  it.each([
    [{ ...operation(), note: '' }, 'Unsupported content fields.'],
    [
      { ...operation(), revisions: [], commands: [] },
      'Content commands require resource revisions.',
    ],
    [{ ...operation(), revisions: { [id]: 0 } }, 'Invalid content revision.'],
    [{ ...operation(), revisions: { [id]: 2 ** 53 } }, 'Invalid content revision.'],
    [operation(), 'Choose 1–256 content commands.'],
    [operation(...Array(257).fill({ type: 'delete', id })), 'Choose 1–256 content commands.'],
    [operation(null), 'Invalid content command.'],
    [operation({ type: 'fly' }), 'Content identities must be opaque UUIDs.'],
    [operation({ type: 'fly', id }), 'Unknown content command.'],
    [operation({ type: 'constructor', id }), 'Unknown content command.'],
  ])('refuses a whole operation for one fault', (value, sentence) => {
    // An Error object makes toThrow compare the whole message, where a string would accept any
    // message containing it.
    expect(() => parseContentOperation(value)).toThrow(new Error(sentence))
  })

  // In the mention row, the title `ab` has `b` at position 1, not the label `a`. In the last row,
  // `é` takes two bytes in UTF-8, so 524,288 of them fill 1 MiB exactly and the JSON around them
  // goes over; a count of characters would let it through.
  it.each([
    [{ type: 'delete', title: 'x' }, 'Unsupported content fields.'],
    [{ type: 'rename', title: ' ' }, 'Content text must contain 1–240 characters.'],
    [
      {
        type: 'rename',
        title: 'ab',
        titleMentions: [{ start: 1, label: 'a', href: `zarvo:${id}` }],
      },
      'Each title mention needs its label at its place in the title, in order.',
    ],
    [
      { type: 'create-work', title: 'x', container: 'desk' },
      'A Desk resource is a Desk or a base.',
    ],
    [
      { type: 'place-work', teamspace: { id: `workspace${tail}`, policyId: id } },
      'A teamspace is named by its teamspace__ ID.',
    ],
    [{ type: 'create-folder', title: 'x' }, 'Content identities must be opaque UUIDs.'],
    [{ type: 'create-page', parentId: id, title: 'x' }, 'Unsupported content fields.'],
    [{ type: 'create-canvas', parentId: id, title: 'x' }, 'Choose a supported canvas preset.'],
    [{ type: 'move', destination: place, share: false }, 'A sharing move says share: true.'],
    [
      { type: 'move', destination: place, keepPolicy: 1 },
      'Keeping policy on move says keepPolicy: true.',
    ],
    [
      { type: 'move', destination: place, keepPolicy: true, share: true },
      'Choose either share or keepPolicy when moving.',
    ],
    [
      { type: 'restrict', policyId: id },
      "A policy's grants are an object of recipients and roles.",
    ],
    [{ type: 'update-document' }, 'A document update must be base64 (8192 KiB maximum).'],
    [{ type: 'update-record', fields: {} }, 'Choose record fields.'],
    [
      { type: 'create-record', parentId: id, kind: 'page', fields: {} },
      'Choose a plugin record kind.',
    ],
    [
      { type: 'update-record', fields: { a: 'é'.repeat(524_288) } },
      'A record supports at most 1 MiB of fields.',
    ],
  ])('refuses a faulty command in its own words', (command, sentence) => {
    // The rows leave out `id`, which is supplied here, so a complaint about identities there
    // concerns another field.
    expect(() => parseContentOperation(operation({ id, ...command }))).toThrow(new Error(sentence))
  })

  it('measures the whole operation last', () => {
    // The length is a multiple of four, so this is complete base64 without padding. One such file
    // passes its own check; only two together are too large.
    const file = { ...upload, base64: 'A'.repeat(12_600_000) }
    const large = [1, 2].map(() => ({ type: 'replace-file', id, upload: file }))
    expect(() => parseContentOperation(operation(...large))).toThrow(
      'Content operation is too large.',
    )
    // The same oversized operation with a broken command at its end reports the command, which
    // proves that size is measured after the commands.
    expect(() => parseContentOperation(operation(...large, null))).toThrow(
      'Invalid content command.',
    )
  })
})
