import { randomUUID } from 'node:crypto'
import { defaultTaskSettings } from '@zarvo/content-domain/task-defaults'
import type { SyncItem, SyncResult } from '@zarvo/contracts/cloud/sync'
import { COMMENT_REACTIONS } from '@zarvo/contracts/daemon/content/comments'
import { CONTENT_GRANT_ROLES } from '@zarvo/contracts/daemon/content/grants'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { beforeEach, expect, test } from 'vitest'
import { newEvent } from '../test/planning.ts'
import { design, general, workspace } from '../test/workspace.ts'

/** One person for each role, and one without any. */
const persons = ['none', ...CONTENT_GRANT_ROLES] as const
type Person = (typeof persons)[number]
const accountOf = (person: Person) => `account__${'abcde'[persons.indexOf(person)]!.repeat(26)}`

const body = contentDocument('Words')
const ids = {
  desk: randomUUID(),
  note: randomUUID(),
  folder: randomUUID(),
  policy: randomUUID(),
  thread: randomUUID(),
  comment: randomUUID(),
}

/** Whoever manages the Desk, and nobody else. */
const alone = { [`account:${accountOf('manager')}`]: 'manager' } as const

let shared: ReturnType<typeof workspace>
beforeEach(() => {
  shared = workspace()
  const teamspaces = { [general.id]: 'manager', [design.id]: 'manager' } as const
  shared.store.keepPeople(
    persons.map((person) => ({
      accountId: accountOf(person),
      role: 'member',
      teamspaces: person === 'manager' ? teamspaces : {},
    })),
  )
  const grants = Object.fromEntries(
    CONTENT_GRANT_ROLES.map((role) => [`account:${accountOf(role)}`, role]),
  )
  const { desk, note, folder, policy, thread, comment } = ids
  for (const command of [
    { type: 'create-work', id: desk, title: 'Desk', teamspace: general },
    { type: 'create-page', id: note, parentId: desk, title: 'Note', document: body },
    { type: 'create-folder', id: folder, parentId: desk, title: 'Folder' },
    { type: 'restrict', id: desk, policyId: policy, grants },
    {
      type: 'create-comment-thread',
      id: thread,
      parentId: note,
      anchor: { kind: 'resource' },
      comment: { id: comment, body },
    },
  ] as ContentCommand[]) {
    shared.make(command, accountOf('manager'))
  }
})

/** Sends what a client could write by itself, whatever its window would offer. */
function send(person: Person, commit: object): SyncResult {
  const { store, storeId } = shared
  const common = { operationId: randomUUID(), storeId }
  const viewer = { accountId: accountOf(person) }
  return store.origin.append([{ ...common, ...commit }], viewer)[0]!
}

const at = '2027-01-01T09:00:00.000Z'
const sendCommand = (person: Person, command: object) => send(person, { commands: [command], at })
const problemOf = (result: SyncResult) => ('refused' in result ? result.refused.problem : 'saved')

const { desk, note, folder, thread, comment } = ids
const table: [least: Person, command: { type: string } & Record<string, unknown>][] = [
  ['commenter', { type: 'reply-comment', id: randomUUID(), threadId: thread, body }],
  ['commenter', { type: 'react-comment', id: comment, reaction: COMMENT_REACTIONS[0], on: true }],
  ['editor', { type: 'rename', id: note, title: 'New' }],
  ['editor', { type: 'set-page', id: note, document: body }],
  ['editor', { type: 'set-overview', id: desk, overview: body }],
  ['editor', { type: 'create-folder', id: randomUUID(), parentId: folder, title: 'In' }],
  [
    'editor',
    { type: 'create-page', id: randomUUID(), parentId: desk, title: 'In', document: body },
  ],
  ['editor', { type: 'delete', id: note }],
  ['editor', { type: 'archive-work', id: desk }],
  ['editor', { type: 'delete-work', id: desk }],
  [
    'editor',
    { type: 'create-calendar-event', id: randomUUID(), parentId: desk, event: newEvent() },
  ],
  [
    'editor',
    {
      type: 'set-task-settings',
      id: randomUUID(),
      workId: desk,
      settings: defaultTaskSettings(desk),
    },
  ],
  ['manager', { type: 'restrict', id: note, policyId: randomUUID(), grants: alone }],
  ['manager', { type: 'inherit', id: desk }],
  ['manager', { type: 'place-work', id: desk, teamspace: design }],
]

test.each(table.map(([least, command]) => [command.type, least, command] as const))(
  '%s takes at least the role of %s',
  (_, least, command) => {
    for (const person of persons) {
      const isAllowed = persons.indexOf(person) >= persons.indexOf(least)
      expect(problemOf(sendCommand(person, command)), person).toBe(
        isAllowed ? 'saved' : 'forbidden',
      )
      if (isAllowed) return
    }
  },
)

test('rules that windows keep hold for whoever sends by themselves', () => {
  const refused: [Person, object, string][] = [
    ['editor', { type: 'edit-comment', id: comment, body }, 'forbidden'],
    ['manager', { type: 'set-grants', id: ids.policy, grants: {} }, 'invalid'],
    ['editor', { type: 'set-grants', id: ids.policy, grants: alone }, 'forbidden'],
  ]
  for (const [person, command, problem] of refused) {
    expect(problemOf(sendCommand(person, command)), JSON.stringify(command)).toBe(problem)
  }
  // Whole items come from the owner of a personal store alone, and outside events as well.
  const [item] = readBy('manager')
  const joins = { items: [{ ...item, id: randomUUID() }], versions: [] }
  expect(problemOf(send('manager', { joins }))).toBe('forbidden')
  expect(
    problemOf(
      send('manager', { commands: [{ type: 'rename', id: note, title: 'a' }], at, sync: true }),
    ),
  ).toBe('forbidden')
  sendCommand('editor', { type: 'delete', id: note })
  expect(problemOf(send('viewer', { purge: note }))).toBe('forbidden')
  expect(problemOf(send('editor', { purge: note }))).toBe('saved')
})

function readBy(person: Person): SyncItem[] {
  const { store, storeId } = shared
  const request = { storeId, after: { changed: 0, position: 0 }, since: 0 }
  return store.origin.log(request, { accountId: accountOf(person) }).items
}

test('what somebody may not read reaches them on no road', () => {
  const { store, storeId } = shared
  const upload = { mediaType: 'text/plain', base64: btoa('secret') }
  const file = randomUUID()
  shared.make(
    { type: 'create-file', id: file, parentId: desk, title: 'a', upload },
    accountOf('manager'),
  )
  const digest = '2bb80d537b1da3e38bd30361aa855686bde0eacd7162fef6a25fe97bf527a25b'
  const seenBy = (person: Person) => {
    const viewer = { accountId: accountOf(person) }
    return {
      items: readBy(person).filter(({ workId }) => workId === desk).length > 0,
      documents: Object.keys(store.origin.documents({ [note]: null }, viewer)).length > 0,
      bytes: store.origin.bytes(digest, viewer) !== undefined,
      found: store.search({ text: 'Note', kinds: ['page'], limit: 5 }, viewer).length > 0,
    }
  }
  const all = { items: true, documents: true, bytes: true, found: true }
  expect(seenBy('viewer')).toEqual(all)
  expect(seenBy('none')).toEqual({ items: false, documents: false, bytes: false, found: false })

  // Whoever loses their access hears which items are gone, and nothing of them.
  const since = store.sequence
  shared.make({ type: 'set-grants', id: ids.policy, grants: alone }, accountOf('manager'))
  const after = { changed: since, position: 1e6 }
  const viewer = { accountId: accountOf('viewer') }
  const page = store.origin.log({ storeId, after, since }, viewer)
  expect(page).toMatchObject({ items: [], gone: expect.arrayContaining([desk]), policies: [] })
})
