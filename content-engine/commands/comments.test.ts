/*
 * Runs the comment commands against a store and checks who may write, edit, delete and react, how
 * threads resolve and follow their item, and when a comment asks an agent. Before each test a new
 * workspace gets a note on which Ben has opened a thread, so a test starts with one comment.
 * Set-up goes through make, expected refusals through code, and store.apply or save serve where a
 * test names revisions or the acting agent itself. What was stored is then read back with the
 * comments request, as a reader would get it.
 */
import { randomUUID } from 'node:crypto'
import type { CommentEntry } from '@zarvo/content-domain/answers'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument, type RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { beforeEach, expect, test } from 'vitest'
import { mentioning } from '../test/documents.ts'
import { ana, ben, general, gil, workspace } from '../test/workspace.ts'
import { operationFor, save } from '../testing.ts'

let team: ReturnType<typeof workspace>
let note: string
let thread: string
let first: string

const anchor = { kind: 'resource' } as const
const body = contentDocument('Hello')

/**
 * Both ids are drawn here, one for the thread and one for its first comment, and the anchor is the
 * item as a whole.
 */
const start = (parentId: string) => {
  const comment = { id: randomUUID(), body }
  return { type: 'create-comment-thread', id: randomUUID(), parentId, anchor, comment } as const
}
/**
 * Reads thread when called, so it answers in the thread of the running test, and draws a new id so
 * that several replies can stand side by side.
 */
const reply = (text: RichDocument = body) =>
  ({ type: 'reply-comment', id: randomUUID(), threadId: thread, body: text }) as const
const react = (id: string) => ({ type: 'react-comment', id, reaction: 'heart', on: true }) as const

/** Ana's note, with a comment by Ben. */
beforeEach(() => {
  team = workspace()
  const { make } = team
  const desk = make({ type: 'create-work', id: randomUUID(), title: 'Desk', teamspace: general })
  const page = { type: 'create-page', id: randomUUID(), parentId: desk, title: 'Note' } as const
  note = make({ ...page, document: contentDocument() })
  // Kept in a variable because make gives back the id of the thread, while the id of its first
  // comment is only in the command.
  const command = start(note)
  thread = make(command, ben)
  first = command.comment.id
})

/**
 * With resolved left false, resolved threads stay out of the answer.
 */
const list = (accountId: string, resolved = false) =>
  team.store.request(
    { method: 'comments', query: { storeId: team.storeId, resourceId: note, resolved } },
    { accountId },
  )
/**
 * Asks for resolved threads too, so a comment keeps its position whatever happens to its thread:
 * Ben's is at 0 and the first reply at 1.
 */
const comments = (): CommentEntry[] => list(ana, true).threads.flatMap((entry) => entry.comments)

test('comments are their authors’, and managers may delete them', () => {
  const { code, make } = team
  const grants = { [`account:${ana}`]: 'manager', [`account:${gil}`]: 'commenter' } as const
  const policyId = randomUUID()
  // Ben becomes a viewer only after he has written, which leaves a comment whose author may no
  // longer comment.
  make({
    type: 'restrict',
    id: note,
    policyId,
    grants: { ...grants, [`account:${ben}`]: 'viewer' },
  })
  const answer = make(reply(), gil)
  expect(list(gil)).toMatchObject({ account: gil, role: 'commenter' })
  expect(comments().map(({ authorId }) => authorId)).toEqual([ben, gil])

  const edit = (id: string) => ({ type: 'edit-comment', id, body: contentDocument('New') }) as const
  const remove = (id: string): ContentCommand => ({ type: 'delete-comment', id })
  // The rows share one store and run in order, so the two saved ones, Gil's edit and Ana's
  // deletion, decide what is read after the loop. Ana may delete Ben's comment as a manager, yet
  // not edit Gil's.
  for (const [accountId, command, expected] of [
    [ana, edit(answer), 'boundary'],
    [gil, edit(answer), 'saved'],
    [gil, remove(first), 'boundary'],
    // A viewer reads what they once wrote, and no more.
    [ben, remove(first), 'boundary'],
    [ben, react(answer), 'boundary'],
    [ana, remove(first), 'saved'],
    [ben, edit(first), 'boundary'],
  ] as const) {
    expect(code(accountId, command), `${command.type} by ${accountId}`).toBe(expected)
  }
  // A deleted comment keeps its place in the list with an empty body, so taking them by position
  // still works.
  const [deleted, edited] = comments()
  expect(deleted).toMatchObject({ deletedAt: expect.any(String), body: contentDocument() })
  expect(edited).toMatchObject({ body: contentDocument('New'), editedAt: expect.any(String) })
  expect(code(ana, { type: 'restore-work', id: first })).toBe('invalid')
})

test('whoever may comment on an item needs no right to edit it', () => {
  const { store, make, as } = team
  const grants = { [`account:${ana}`]: 'manager', [`account:${gil}`]: 'commenter' } as const
  make({ type: 'restrict', id: note, policyId: randomUUID(), grants })
  // The operation names a revision of the note, which Gil may not edit; that must not turn into a
  // demand for the right to edit.
  const operation = operationFor(store, [start(note)], { [note]: 2 })
  expect(store.apply(operation, as(gil)).status).toBe('saved')
})

test('reactions of several people stand in nobody’s way', () => {
  const { store, as } = team
  save(store, [{ ...reply(), id: randomUUID() }], { ...as(ben), by: { kind: 'agent', label: 'A' } })
  const answer = comments()[1]!
  for (const accountId of [ana, ben]) {
    // Both operations carry the revision read before the loop, so Ben's arrives after Ana's has
    // been saved and must be saved all the same.
    const operation = operationFor(store, [react(answer.id)], { [answer.id]: answer.revision })
    expect(store.apply(operation, as(accountId)).status).toBe('saved')
  }
  const loved = comments()[1]!
  // The account is part of the key, so the same heart from two people makes two entries.
  expect(Object.keys(loved.reactions)).toEqual([`heart:${ana}`, `heart:${ben}`])
  // Who wrote it stays who wrote it.
  expect(loved.editedBy).toEqual({ kind: 'agent', label: 'A' })
  save(store, [{ ...react(answer.id), on: false }], as(ana))
  expect(Object.keys(comments()[1]!.reactions)).toEqual([`heart:${ben}`])
})

test('a resolved thread shows when asked for, and all go and come back with their item', () => {
  const { make } = team
  const resolve = { type: 'resolve-comment-thread', id: thread } as const
  make({ ...resolve, resolved: true }, ben)
  expect(list(ana).threads).toEqual([])
  expect(list(ana, true).threads).toMatchObject([{ thread: { id: thread, resolvedBy: ben } }])
  make({ ...resolve, resolved: false })
  expect(list(ana).threads[0]!.thread).not.toHaveProperty('resolvedBy')

  // The reply is deleted on its own before the note goes. Restoring the note brings back Ben's
  // comment but not this one, hence true, then false.
  const gone = make(reply())
  make({ type: 'delete-comment', id: gone })
  make({ type: 'delete', id: note })
  expect(list(ana).threads).toEqual([])
  make({ type: 'restore-work', id: note })
  expect(comments().map(({ deletedAt }) => deletedAt === undefined)).toEqual([true, false])
})

test('a comment that mentions the agent asks it on its author’s computer', () => {
  const { store, as, make, code } = team
  const question = mentioning('agent__zarvo')
  const asked = make(reply(question), ben)
  const { deviceId = '' } = as(ben).viewer
  expect(comments()[1]!.agent).toEqual({ agent: 'zarvo', deviceId, state: 'waiting' })
  const update = { type: 'update-comment-agent', id: asked, state: 'running' } as const
  // Ana's attempt comes first and is refused because the request waits on Ben's computer; his own
  // then goes through.
  expect([code(ana, update), code(ben, update)]).toEqual(['boundary', 'saved'])
  expect(comments()[1]!.agent).toMatchObject({ state: 'running' })
  // The first comment mentions no agent, so it has no request to update.
  expect(code(ben, { ...update, id: first })).toBe('invalid')

  // An agent that mentions the agent asks nobody.
  save(store, [reply(question)], { ...as(ben), by: { kind: 'agent', label: 'Zarvo Agent' } })
  expect(comments()[2]).not.toHaveProperty('agent')
})

test('comments go on shared content, at a place that is there', () => {
  const { make, code } = team
  const desk = make({ type: 'create-work', id: randomUUID(), title: 'Desk', teamspace: general })
  const canvas = make({
    type: 'create-canvas',
    id: randomUUID(),
    parentId: desk,
    title: 'Map',
    preset: 'blank',
  })
  // A random id matches no card of the canvas, so this anchor is refused, while the same canvas
  // takes a thread on the item as a whole.
  const card = { kind: 'card', cardId: randomUUID() } as const
  expect(code(ben, { ...start(canvas), anchor: card })).toBe('invalid')
  expect(code(ben, start(canvas))).toBe('saved')
  // A thread is not itself something to comment on, so threads can't be nested.
  expect(code(ben, start(thread))).toBe('invalid')
})
