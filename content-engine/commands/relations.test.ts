/*
 * Sends relation and predicate commands to a store and checks which of them are saved and which
 * are refused. Three of the four tests work on a fixture from `bases()`, whose helpers send
 * commands to one store, so a step builds on what the earlier ones left and their order matters.
 * The last test builds its own store, because it has to hand in the declared predicates itself.
 * Pages, records and desks serve merely as ends for the relations.
 */
import { randomUUID } from 'node:crypto'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { relationEvidence } from '@zarvo/contracts/daemon/content/relation-evidence'
import type { RelationCardinality } from '@zarvo/contracts/daemon/content/ruzavures'
import { expect, test } from 'vitest'
import { createStore } from '../index.ts'
import { predicatesIdOf } from '../store/file.ts'
import { bases } from '../test/bases.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

type Here = ReturnType<typeof bases>

/**
 * Builds the command without sending it, so that a test can save it, expect its refusal or spread
 * evidence into it. Both ends lie in the fixture's store. A new id is drawn each time, so the same
 * link can be tried again without a clash of ids.
 */
function add(
  { storeId }: Here,
  subject: string,
  predicate: string,
  object: string,
): Extract<ContentCommand, { type: 'add-relation' }> {
  const ref = (resourceId: string) => ({ storeId, resourceId })
  const ends = { subject: ref(subject), object: ref(object) }
  return { type: 'add-relation', id: randomUUID(), predicate, ...ends }
}

const note = (here: Here, parentId: string, text = '') =>
  here.made({
    type: 'create-page',
    id: randomUUID(),
    parentId,
    title: 'Note',
    document: contentDocument(text),
  })

// The first word is for a second target of the same subject, the second for a second subject of
// the same target. With Ana → Acme in place, many-to-one refuses Ana → Birch but takes Ben → Acme.
test.each<[RelationCardinality, string]>([
  ['many-to-many', 'saved saved'],
  ['many-to-one', 'refused saved'],
  ['one-to-many', 'saved refused'],
  ['one-to-one', 'refused refused'],
])('a relation field that is %s keeps to it', (cardinality, expected) => {
  const here = bases()
  const base = here.base()
  const relation = { target: 'any', cardinality, inverseName: 'People' }
  const person = here.ruzavure(base, 'Person', {
    fields: [{ id: 'company', name: 'Company', type: 'relation', relation }],
  })
  const record = (title: string) => here.record(base, title, [person])
  const [ana, ben, acme, birch] = [record('Ana'), record('Ben'), record('Acme'), record('Birch')]
  const link = (subject: string, object: string) => add(here, subject, 'field:company', object)
  const first = here.made(link(ana, acme))
  // Each attempt meets the first link at one end alone, so an outcome can be laid to one side of
  // the cardinality.
  const outcomes = [link(ana, birch), link(ben, acme)].map((command) =>
    here.refusal(command) === 'saved' ? 'saved' : 'refused',
  )
  expect(outcomes.join(' ')).toBe(expected)

  // A link that is taken away first makes room in the same operation.
  expect(here.refusal({ type: 'remove-relation', id: first }, link(ana, acme))).toBe('saved')
})

test('evidence has to stand in the text as it is now', () => {
  const here = bases()
  const desk = here.desk()
  const [source, target] = [note(here, desk, 'The plan needs water'), note(here, desk)]
  const command = (exact: string) => ({
    ...add(here, source, 'references', target),
    evidence: relationEvidence(here.read(source), exact),
  })
  // The quote is taken from the page when the command is built, so this one still carries the
  // former text when it is sent after the edit.
  const stale = command('needs water')
  here.save({ type: 'set-page', id: source, document: contentDocument('The plan needs light') })
  expect(here.refusal(stale)).toMatch('isn’t there any more')
  expect(here.refusal(command('needs light'))).toBe('saved')
})

test('people keep relation types of their own, and none goes while it is used', () => {
  const here = bases()
  const { storeId, store } = here
  const id = predicatesIdOf(storeId)
  const owns = { code: 'user:owns', label: ' owns ', inverseLabel: 'owned by' }
  // The sender may not have been able to read the registry.
  const create = operationFor(store, [{ type: 'create-predicate', id, ...owns }], { [id]: null })
  expect(store.apply(create, { viewer: {} }).status).toBe('saved')
  expect(here.refusal({ type: 'create-predicate', id, ...owns })).toMatch('already there')

  const [desk, other] = [here.desk(), here.desk()]
  const relation = here.made(add(here, desk, owns.code, other))
  here.save({ type: 'edit-predicate', id, ...owns, label: 'has' })
  const listed = () =>
    store.request({ method: 'predicates', storeId }, {}).find(({ code }) => code === owns.code)
  // The usage of 1 is the relation between the two desks. The refusal below quotes the label as
  // edited, not the one it was created with.
  expect(listed()).toEqual({ ...owns, label: 'has', source: 'user', available: true, usage: 1 })
  const remove = { type: 'delete-predicate', id, code: owns.code } as const
  expect(here.refusal(remove)).toBe('One relation still uses “has”. Remove it first.')
  // The order counts: the relation has to be gone before the deletion checks whether the predicate
  // is still used.
  here.save({ type: 'remove-relation', id: relation }, remove)
  expect(listed()).toBeUndefined()
})

test('only what is registered and not made by other content can be added', () => {
  // The two differ in `available`, so that a declaration alone can be told from one that may be
  // used.
  const predicates = ['on', 'off'].map((word) => ({
    code: `acme.tools/${word}`,
    label: word,
    inverseLabel: word,
    available: word === 'on',
  }))
  const storeId = randomUUID()
  const store = createStore(
    ':memory:',
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory({ declarations: () => ({ recordTypes: [], predicates }) }),
  )
  const desk = randomUUID()
  save(store, [{ type: 'create-work', id: desk, title: 'Desk' }])
  const ref = { storeId, resourceId: desk }
  const outcome = (predicate: string) =>
    store.apply(
      operationFor(store, [
        { type: 'add-relation', id: randomUUID(), subject: ref, predicate, object: ref },
      ]),
      { viewer: {} },
    ).status
  for (const code of ['about', 'references', 'acme.tools/on']) expect(outcome(code)).toBe('saved')
  // None of these passes `canBeAdded`, and no relation field has such a code either, so they end
  // in the same refusal whether they are reserved, unavailable or unknown.
  for (const code of ['links_to', 'subtask_of', 'acme.tools/off', 'user:none', 'field:none']) {
    expect(outcome(code), code).toBe('refused')
  }
})
