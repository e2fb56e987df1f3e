/*
 * Drives a whole workspace through its public operations, with plain functions standing in for the
 * window around it. A fresh workspace is made before each test, and `desk` and `isReady` are read
 * at each call, so a test can change them midway. `retain` controls when and whether a new pane
 * counts as saved, while `shown` and `errors` record what the workspace reports. The tests cover
 * starting and limits, restoring, agents' titles, and the tiling of views.
 */
import { beforeEach, expect, it, test, vi } from 'vitest'
import { nextTick } from 'vue'
import {
  createTerminalWorkspace,
  layoutPanes,
  type TerminalPane,
  type TerminalTab,
  type TerminalWorkspace,
} from './index.ts'

/**
 * Makes a valid key from a readable name: 'Terminal 1' becomes 'Terminal-1' and six hyphens.
 */
const id = (name: string) => name.replaceAll(' ', '-').padEnd(16, '-')
const saved = (name: string, fields = {}) => ({ id: id(name), name, ...fields })

let desk: string | undefined
let isReady: boolean
const errors: string[] = []
const shown = vi.fn<(...place: unknown[]) => void>()
const retain = vi.fn<(pane: object) => Promise<void>>()
let workspace: TerminalWorkspace
beforeEach(() => {
  desk = 'desk'
  isReady = true
  errors.length = 0
  shown.mockReset()
  // The reset also takes away the answer, so a resolved promise is set again as the default.
  // Without it `retain` would return undefined.
  retain.mockReset().mockResolvedValue()
  workspace = createTerminalWorkspace({
    workId: () => desk,
    ready: () => isReady,
    show: () => undefined,
    remove: () => undefined,
    project: () => '/project',
    showResource: shown,
    error: (message) => errors.push(message),
    retain,
  })
})
const names = (panes: readonly TerminalPane[]) => panes.map((pane) => workspace.label(pane))
/**
 * Translates the leaves of a layout into labels, in tile order. A leaf without a pane would show
 * up as undefined.
 */
const tiled = (tab: TerminalTab) =>
  layoutPanes(tab.layout).map((own) => names(workspace.panes.filter((pane) => pane.id === own))[0])

it('starts nothing before it is kept', async () => {
  let keep = () => {}
  retain.mockReturnValueOnce(new Promise((resolve) => (keep = resolve)))
  const pane = workspace.create(undefined, '/srv')!
  expect(shown).toHaveBeenCalledWith(pane)
  // `add` does not wait for the save, but the save runs up to its first await at once. The pane is
  // therefore already held back when `create` returns.
  expect([pane.status, pane.autoStart, pane.directory]).toEqual(['Saving binding…', false, '/srv'])
  keep()
  await vi.waitFor(() => expect([pane.status, pane.autoStart]).toEqual(['Starting…', true]))

  retain.mockRejectedValueOnce(new Error('The disk is full.'))
  const lost = workspace.create()!
  await vi.waitFor(() => expect(lost.status).toBe('Binding not saved'))
  expect([lost.autoStart, errors]).toEqual([false, ['The disk is full.']])
})

it('lets sixteen terminals run, and gives each the lowest free number', async () => {
  workspace.restore('desk', { resources: [saved('Terminal 1'), saved('Terminal 3')], views: [] })
  // Numbers 1 and 3 are taken by restored panes, so the new ones fill the gap at 2 and then go on
  // with 4.
  expect(names([workspace.create()!, workspace.create()!])).toEqual(['Terminal 2', 'Terminal 4'])
  // A pane that is being saved does not count towards the limit yet. The wait lets its status move
  // on to 'Starting…', which does count.
  while (!workspace.full.value) {
    workspace.create()
    await nextTick()
  }
  const running = workspace.panes.at(-1)!
  running.running = true
  expect(workspace.create()).toBeUndefined()
  expect(workspace.splitResource(running, 'right', true)).toBeUndefined()
  // Only `create` reports the limit; `splitResource` declines without a message, hence a single
  // error.
  expect(errors).toEqual([expect.stringMatching(/^Maximum 16 running terminals/)])
  const start = vi.fn()
  workspace.views.set(running.id, { start })
  // A pane that already runs holds its own place among the sixteen, so it can restart although the
  // workspace is full.
  workspace.start(running, true)
  await nextTick()
  expect(start).toHaveBeenCalledWith(true)
})

it('attaches what ran, starts what never did, and lets agents wait to be opened', () => {
  const agent = { sessionId: 'sesOld', providerName: 'OpenCode', title: 'Fix', directory: '/' }
  const runtimeId = id('process')
  const resources = [saved('ran', { runtimeId }), saved('new'), saved('agent', { agent })]
  workspace.restore('desk', { resources, views: [] })
  // This Desk is already restored, so the second record is ignored and three panes remain.
  workspace.restore('desk', { resources: [saved('again')], views: [] })
  expect(workspace.panes.map(({ autoStart }) => autoStart)).toEqual([false, false, false])
  workspace.agentBackends([{ id: 'local', provider: 'opencode' }])
  workspace.startRestored()
  expect(workspace.panes.map(({ status }) => status)).toEqual([
    'Starting…',
    'Starting…',
    'Open agent to reconnect',
  ])
  const pane = workspace.panes[2]!
  // The id is read back from the pane, because `agentBackends` may have rewritten it. With the
  // current id `openAgent` finds the restored pane and makes no fourth one.
  const { sessionId } = pane.agent!
  workspace.openAgent({ ...agent, sessionId, workId: 'desk', token: 'token' })
  expect([workspace.panes.length, pane.autoStart, pane.agentToken]).toEqual([3, true, 'token'])
  expect(JSON.stringify(workspace.snapshot('desk'))).not.toContain('token')
})

test('ids of another Desk refuse the whole record, which can then be tried again', () => {
  workspace.restore('desk', { resources: [saved('one')], views: [] })
  // The first id is new and the second is taken. The later restore of 'two' succeeds only if this
  // attempt has added nothing and has not marked the Desk as restored.
  const clash = { resources: [saved('two'), saved('one')], views: [] }
  expect(() => workspace.restore('other', clash)).toThrow('Resource IDs belong to another Desk')
  workspace.restore('other', { resources: [saved('two')], views: [] })
  expect(workspace.panes).toHaveLength(2)
})

test('an agent’s pane follows its title until it has a name of its own', () => {
  const launch = { workId: 'desk', sessionId: 'a', providerName: 'Ada', directory: '/', token: '' }
  workspace.openAgent({ ...launch, title: 'Old' })
  workspace.openAgent({ ...launch, sessionId: 'b', title: 'Old' })
  // The name no longer equals the generated 'Ada · Old', so the new title leaves it alone.
  workspace.panes[1]!.name = 'Mine'
  const sessions = ['a', 'b'].map((sessionId) => ({ sessionId, title: 'New' }))
  workspace.agentActivity({ type: 'snapshot', project: '/project', workId: 'desk', sessions })
  expect(names(workspace.panes)).toEqual(['Ada · New', 'Mine'])
})

test('views tile panes, and survive being kept', () => {
  const view = workspace.createPanel()!
  const first = workspace.split(view)!
  const left = workspace.split(view, undefined, 'left')!
  const file = workspace.openFile(view, '/project/notes.md')!
  expect(tiled(view)).toEqual(['Terminal 2', 'notes.md', 'Terminal 1'])
  expect(workspace.openFile(view, '/project/notes.md')).toBe(file)
  expect(workspace.openFile(view, '/elsewhere/notes.md')).toBeUndefined()

  workspace.arrange(view, 2)
  workspace.detach(view, left)
  // A detached terminal stays open on its own, with an empty `tabId`.
  expect([tiled(view), left.tabId]).toEqual([['notes.md', 'Terminal 1'], ''])
  const kept = workspace.snapshot('desk')

  const other = workspace.createPanel()!
  expect(workspace.place(first, other)).toBe(true)
  workspace.draggingPaneId.value = left.id
  expect(workspace.drop(other, first, 'top')).toBe(true)
  expect([tiled(other), tiled(view)]).toEqual([['Terminal 2', 'Terminal 1'], ['notes.md']])
  expect(workspace.drop(other)).toBe(false)

  workspace.remove(view)
  // A file's pane lives only inside its view and goes with it.
  expect(workspace.panes).not.toContain(file)
  desk = undefined
  expect([workspace.create(), workspace.createPanel()]).toEqual([undefined, undefined])

  // This workspace is not ready, which shows that restoring does not depend on it. The trip
  // through JSON proves that a snapshot is plain data.
  const again = createTerminalWorkspace({
    workId: () => 'desk',
    ready: () => false,
    show: () => undefined,
    remove: () => undefined,
  })
  again.restore('desk', JSON.parse(JSON.stringify(kept)))
  expect(again.snapshot('desk')).toEqual(kept)
})

test('a composed tiling moves terminals and copies files', () => {
  const view = workspace.createPanel()!
  const terminal = workspace.split(view)!
  const composed = {
    id: id('split'),
    direction: 'column' as const,
    weights: [2, 1],
    children: [{ pane: terminal.id }, { pane: 'file:/project/a.md' }],
  }
  // The file is named by its path here, and the view makes a pane with an id of its own for it.
  // That is why `activeId` is compared with the second member below.
  const made = workspace.saveView(composed, 'file:/project/a.md')!
  expect([tiled(made), tiled(view), made.stacked]).toEqual([['Terminal 1', 'a.md'], [], true])
  expect(made.activeId).toBe(workspace.members(made)[1]!.id)
  // Naming one terminal twice makes the tiling invalid, which is answered with undefined rather
  // than an error.
  const twice = { ...composed, children: [{ pane: terminal.id }, { pane: terminal.id }] }
  expect(workspace.saveView(twice)).toBeUndefined()
})
