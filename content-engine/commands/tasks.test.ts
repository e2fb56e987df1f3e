/*
 * Runs task commands against stores in memory and checks both what is refused and what a later
 * read shows. Most tests share one fresh desk: they save commands through it, then read its tasks
 * and settings back for January 2027. The first group covers states, subtasks and dependencies.
 * The second covers how settings are chosen, replaced and mapped when tasks or Desks move. The
 * last test builds a workspace store of its own, because it needs teamspaces and roles.
 */
import { randomUUID } from 'node:crypto'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { NewTask } from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskCategory, TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import { beforeEach, describe, expect, test } from 'vitest'
import { createStore } from '../index.ts'
import { newTask, planning, type Planning, state } from '../test/planning.ts'
import { save, servicesInMemory } from '../testing.ts'

/**
 * Made anew before each test, so no test sees tasks or settings saved by another.
 */
let desk: Planning
beforeEach(() => {
  desk = planning()
})

/**
 * Reads again on every call, so an expectation after a save sees its result and not an earlier
 * list.
 */
const items = () => desk.tasks('2027-01-01', '2027-02-01').items
const itemOf = (id: string) => items().find((item) => item.id === id)

describe('the rules of tasks', () => {
  test('keep what cannot be true from being saved, and say why', () => {
    const parent = desk.task({ title: 'Parent' })
    const child = desk.task({ title: 'Child' }, parent)
    const other = desk.task({ title: 'Other' })
    // The first id is the task that waits, `targetId` the one it waits for.
    const link = (id: string, targetId: string): ContentCommand => ({
      type: 'set-task-dependencies',
      id,
      dependencies: [{ id: 'link', targetId, mode: 'enforced' }],
    })
    // This link is what makes two refusals below possible: Other can't start before Parent, and
    // Parent can't be made to wait for Other.
    desk.save(link(other, parent))
    const someone = `account__${'0'.repeat(26)}`
    const enter = (id: string, category: TaskCategory) =>
      ({ type: 'set-task-state', id, stateId: state(category) }) as const
    const create = (given: Partial<NewTask>, parentId: string = desk.deskId) =>
      ({ type: 'create-task', id: randomUUID(), parentId, task: newTask(given) }) as const
    // The cases share one setup and run in order. As all of them are refused, none changes what
    // the next one meets.
    const refused: [ContentCommand, string][] = [
      [enter(parent, 'done'), 'Finish the subtasks of “Parent” first.'],
      [enter(parent, 'canceled'), 'Finish the subtasks of “Parent” first.'],
      [enter(other, 'in-progress'), '“Parent” has to be finished first.'],
      [link(parent, other), 'These tasks would wait for each other.'],
      [create({ stateId: 'unknown' }), 'This Desk’s tasks don’t have this status any more.'],
      [create({ fields: { size: 3 } }), 'This Desk’s tasks don’t have this field any more.'],
      [create({ assigneeId: someone }), 'Personal tasks are yours alone.'],
    ]
    for (const [command, sentence] of refused) expect(desk.refusal(command)).toBe(sentence)

    // The same change was refused above because Child was open. With `cascade`, Child is canceled
    // along with its parent.
    desk.save({ ...enter(parent, 'canceled'), cascade: true })
    expect([parent, child].map((id) => itemOf(id)?.category)).toEqual(['canceled', 'canceled'])
    // Parent was canceled, not done, and that is enough to release a task with an enforced link to
    // it.
    desk.save(enter(other, 'in-progress'))
    // A closed parent takes no open subtask, whether a new one or an old one that is reopened.
    expect(desk.refusal(create({}, parent))).toBe('Reopen “Parent” first.')
    expect(desk.refusal(enter(child, 'todo'))).toBe('Reopen “Parent” first.')
    // Both at once hold together in the end, whatever their order.
    desk.save(enter(child, 'todo'), enter(parent, 'todo'))
  })

  test('undoing a completion gives back the state it had', () => {
    const id = desk.task({ stateId: state('in-progress') })
    desk.save({ type: 'set-task-state', id, stateId: state('done') })
    expect(itemOf(id)?.category).toBe('done')
    desk.save({ type: 'undo-task-completion', id })
    expect(itemOf(id)?.category).toBe('in-progress')
  })

  test('deleting a task takes its subtasks, and nothing waits for it any more', () => {
    const id = desk.task()
    desk.task({}, id)
    const other = desk.task()
    const dependencies = [{ id: 'link', targetId: id, mode: 'enforced' } as const]
    desk.save({ type: 'set-task-dependencies', id: other, dependencies })
    desk.save({ type: 'delete-task', id })
    // The list has to match in length too, so this also shows that the subtask is gone. The
    // blocker is still listed, but counts as satisfied.
    expect(items()).toMatchObject([{ id: other, blockers: [{ satisfied: true }] }])
    // The link is enforced, yet it no longer keeps the task from being finished.
    desk.save({ type: 'set-task-state', id: other, stateId: state('done') })
  })
})

describe('task settings', () => {
  const builtIn = defaultTaskSettings(taskDefaultsId())
  const workflow = builtIn.workflows[0]!
  // A second state in the category in-progress, with an id the built-in workflow doesn't have.
  // Tests use it to see where a task goes when its state is unknown to other settings.
  const review = { id: 'review', name: 'Review', category: 'in-progress' } as const
  const own: TaskSettings = {
    ...builtIn,
    workflows: [{ ...workflow, states: [...workflow.states, review] }],
    fields: [
      { id: 'size', name: 'Size', type: 'number' },
      { id: 'area', name: 'Area', type: 'select', options: [{ id: 'home', name: 'Home' }] },
    ],
  }
  // Joins two parts of the answer: the entry that says which definition a Desk follows, and the
  // definition itself, looked up by that id.
  const settingsOf = (workId: string) => {
    const { settings, definitions } = desk.tasks('2027-01-01', '2027-02-01')
    const entry = settings.find((candidate) => candidate.workId === workId)
    return { ...entry, ...definitions[entry?.definition ?? ''] }
  }

  test('a Desk follows its own settings, and goes back to its defaults with its tasks', () => {
    const settingsId = randomUUID()
    const set = { type: 'set-task-settings', id: settingsId, workId: desk.deskId } as const
    desk.save({ ...set, settings: own })
    expect(settingsOf(desk.deskId)).toMatchObject({ source: 'desk', definition: settingsId })
    // Both the state and the fields exist only in `own`, so this task can't keep them once the
    // Desk goes back to its defaults.
    const id = desk.task({ stateId: 'review', fields: { size: 3, area: 'home' } })
    // The field size is a number, so a text is refused.
    expect(desk.refusal({ type: 'update-task', id, changes: { fields: { size: 'XL' } } })).toBe(
      '“Size” can’t hold this value.',
    )
    desk.save({ type: 'use-task-defaults', id: settingsId, workId: desk.deskId })
    expect(settingsOf(desk.deskId)).toMatchObject({ source: 'personal' })
    // Review isn't among the default states, so the task gets the default one of the same
    // category. Its fields have no counterpart and are dropped.
    expect(itemOf(id)).toMatchObject({ stateId: state('in-progress'), fields: {} })
    // The same settings id is used again, so settings that were given up can be set once more.
    desk.save({ ...set, settings: own })
    expect(settingsOf(desk.deskId)).toMatchObject({ source: 'desk', definition: settingsId })
  })

  test('what tasks use stays defined when it is left out, and keeps its meaning', () => {
    const id = randomUUID()
    const set = { type: 'set-task-settings', id, workId: desk.deskId } as const
    desk.save({ ...set, settings: own })
    // Uses review and area but leaves size unused, which decides below what is kept.
    desk.task({ stateId: 'review', fields: { area: 'home' } })
    desk.save({ ...set, settings: builtIn })
    const kept = settingsOf(desk.deskId)
    expect(kept.workflows?.[0]?.states.at(-1)).toEqual({ ...review, retired: true })
    // Size is missing from the list because no task had a value for it. Only definitions in use
    // stay, marked as retired.
    expect(kept.fields).toMatchObject([{ id: 'area', retired: true }])
    const [first, ...others] = workflow.states
    // Keeps the id of the first state but turns its category into done, which would change the
    // meaning of a state that already exists.
    const changed = { ...workflow, states: [{ ...first!, category: 'done' as const }, ...others] }
    // Any answer but 'saved' passes, so the wording of the refusal isn't fixed here.
    expect(desk.refusal({ ...set, settings: { ...builtIn, workflows: [changed] } })).not.toBe(
      'saved',
    )
  })

  test('defaults hold for every Desk without settings, and are not overwritten unseen', () => {
    const id = taskDefaultsId()
    const command = { type: 'set-task-defaults', id, settings: own } as const
    desk.save(command)
    expect(settingsOf(desk.deskId)).toMatchObject({ definition: id, fields: own.fields })
    // A new operation id makes this a new attempt and not a repeat of the first save.
    const again = { operationId: randomUUID(), storeId: desk.storeId, commands: [command] }
    // The null says that the sender knows of no saved defaults, although some exist by now. That
    // mismatch is the conflict expected below.
    const outcome = desk.store.apply({ ...again, revisions: { [id]: null } }, { viewer: {} })
    expect(outcome).toMatchObject({ status: 'refused', error: { code: 'conflict' } })
    // A second set of defaults under another id is refused too.
    expect(desk.refusal({ ...command, id: randomUUID() })).not.toBe('saved')
  })

  test('moving a task maps what it says and parts it from those that stay', () => {
    const otherDesk = randomUUID()
    desk.save({ type: 'create-work', id: otherDesk, title: 'Other' })
    desk.save({
      type: 'set-task-settings',
      id: randomUUID(),
      workId: desk.deskId,
      settings: own,
    })
    const id = desk.task({ stateId: 'review', fields: { size: 3 } })
    const child = desk.task({}, id)
    const stays = desk.task()
    const link = (targetId: string) => ({ id: targetId, targetId, mode: 'informational' }) as const
    // Both commands go in one save, so the move meets links that were set just before it.
    desk.save(
      { type: 'set-task-dependencies', id, dependencies: [link(child), link(stays)] },
      { type: 'move-task', id, workId: otherDesk },
    )
    // The other Desk has no settings of its own, so review becomes the default in-progress state
    // and size is dropped. Of the two links only the one to the child is left, since the child
    // moves along.
    expect(itemOf(id)).toMatchObject({
      workId: otherDesk,
      parentId: otherDesk,
      stateId: state('in-progress'),
      fields: {},
      blockers: [{ targetId: child }],
    })
    // The child changes its Desk but stays below the same task.
    expect(itemOf(child)).toMatchObject({ workId: otherDesk, parentId: id })
  })

  test('a Desk that changes its teamspace takes that one’s defaults', () => {
    const storeId = randomUUID()
    const accountId = `account__${'1'.repeat(26)}`
    // Repeating one digit gives ids that are readable and differ from each other, while the policy
    // id is random.
    const placement = (digit: string) => ({
      id: `teamspace__${digit.repeat(26)}`,
      policyId: randomUUID(),
    })
    const [general, product] = [placement('2'), placement('3')]
    const store = createStore(
      ':memory:',
      {
        kind: 'workspace',
        storeId,
        role: 'origin',
        workspaceId: `workspace__${'4'.repeat(26)}`,
        general,
      },
      servicesInMemory(),
    )
    store.keepTeamspace(product)
    // Gives the account its roles anew: it manages the general teamspace throughout, and only its
    // role in the product one varies.
    const join = (role: 'member' | 'manager') => {
      const teamspaces = { [general.id]: 'manager', [product.id]: role } as const
      store.keepPeople([{ accountId, role: 'member', teamspaces }])
    }
    join('member')
    const context = { viewer: { accountId } }
    const workId = randomUUID()
    const id = randomUUID()
    // The state id belongs to the defaults of the general teamspace, where the Desk starts.
    const task = newTask({ stateId: state('todo', general.id), assigneeId: accountId })
    save(store, [{ type: 'create-work', id: workId, title: 'Desk', teamspace: general }], context)
    save(store, [{ type: 'create-task', id, parentId: workId, task }], context)

    const defaults = (teamspace: typeof general) =>
      ({
        type: 'set-task-defaults',
        id: taskDefaultsId(teamspace.id),
        teamspace,
        settings: own,
      }) as const
    // A plain member of the product teamspace can't set its defaults. The same command passes once
    // the role is manager.
    expect(() => save(store, [defaults(product)], context)).toThrow('Managers')
    join('manager')
    save(store, [defaults(product)], context)
    save(store, [{ type: 'place-work', id: workId, teamspace: product }], context)
    const read = { method: 'read', reference: { storeId, resourceId: id } } as const
    expect(store.request(read, context.viewer)).toMatchObject({ stateId: state('todo') })
  })
})
