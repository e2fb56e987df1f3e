/*
 * Runs the desk's terminals against a made-up environment, tab strip and bridge, from restoring
 * saved records to creating, renaming and removing terminals. What the desk writes passes through
 * `apply` into `applied`, so a test can compare what was saved with what the lists show. `saved`
 * stands for the records on the device and is read anew at each request, which lets a test replace
 * it between two steps. The setup before each test builds a new desk, since a desk remembers that
 * it has loaded.
 */
import type {
  ExecutionCommand,
  ExecutionTerminal,
} from '@zarvo/contracts/daemon/execution-registry'
import { beforeEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { createDeskTerminals, type DeskTerminals } from './desk-terminals.ts'
import type { TerminalEnvironment } from './environment-terminals.ts'
import type { TerminalBridge } from './session/bridge.ts'

const device = { environmentId: 'here', endpointId: 'now' }
const record = (id: string, fields = {}): ExecutionTerminal => ({
  ...device,
  id,
  title: id,
  kind: 'terminal',
  directory: '/srv',
  ...fields,
})
const [ran, fresh, later] = Array.from({ length: 3 }, () => crypto.randomUUID()) as [
  string,
  string,
  string,
]

let saved: ExecutionTerminal[]
const applied: ExecutionCommand[] = []
const apply = vi.fn<(commands: readonly ExecutionCommand[]) => Promise<void>>()
const terminate = vi.fn<TerminalBridge['terminate']>()
const tabs = {
  show: vi.fn(),
  close: vi.fn(),
  // A plain function, so the reset of the mocks leaves it as it is.
  active: () => false,
  report: vi.fn(),
  opened: vi.fn(),
}
let environment: { canOpenRuntime: boolean }
let desk: DeskTerminals

beforeEach(() => {
  // This drops implementations along with calls, so `apply` and `terminate` must be given theirs
  // again afterwards.
  vi.resetAllMocks()
  applied.length = 0
  // The first record has a runtime that may still run, and a title of 100 characters that
  // restoring cuts to 80; the second has never been given a runtime.
  saved = [record(ran, { runtimeId: crypto.randomUUID(), title: 'x'.repeat(100) }), record(fresh)]
  apply.mockImplementation(async (commands) => void applied.push(...commands))
  terminate.mockResolvedValue({ ok: true, value: null })
  // It must be reactive: `ready` is computed from it, and a test later turns `canOpenRuntime` off.
  environment = reactive({
    local: device,
    environmentRuntime: { project: '/home/zarvo/' },
    canOpenRuntime: true,
    environmentStatus: { state: 'available', reason: '' },
    attachEnvironment: async () => undefined,
    readEnvironment: async () => ({ resources: saved }),
    applyEnvironment: apply,
  })
  const bridge = { terminate } as unknown as TerminalBridge
  desk = createDeskTerminals(environment as unknown as TerminalEnvironment, tabs, bridge)
})

it('restores what is saved once, and starts again what was not kept', async () => {
  // Both calls share one loading promise, so the two records are restored once and not as four
  // panes.
  await Promise.all([desk.host.load(), desk.host.load()])
  const [first] = desk.host.resources
  expect([desk.host.resources.length, first?.label.length, first?.status]).toEqual([
    2,
    80,
    'Starting…',
  ])
  // A later load does not read the records again, so this terminal stays unknown until `openSaved`
  // looks for it.
  saved = [record(later)]
  await desk.host.load()
  expect(desk.find(later)).toBeUndefined()
  await desk.host.openSaved(later)
  expect([desk.find(later)?.pane.autoStart, tabs.show.mock.lastCall?.[0]]).toEqual([true, later])
})

it('keeps a new terminal before it starts, in the folder of agents unless it has one', async () => {
  await desk.host.load()
  const pane = desk.host.createTerminal()!
  await vi.waitFor(() => expect(pane.autoStart).toBe(true))
  // The folder is filled in for the record alone; the pane's own directory stays undefined, as the
  // next check shows.
  expect(applied).toMatchObject([{ resource: { id: pane.id, directory: '/home/zarvo/agents' } }])
  expect([pane.directory, tabs.show.mock.lastCall?.[0], tabs.opened.mock.calls.length]).toEqual([
    undefined,
    pane.id,
    1,
  ])
  environment.canOpenRuntime = false
  expect([desk.host.createTerminal(), desk.host.ready]).toEqual([undefined, false])
  expect(tabs.report).toHaveBeenCalledOnce()
})

it('counts saved terminals against a new one only if they still run', async () => {
  saved = Array.from({ length: 20 }, () =>
    record(crypto.randomUUID(), { runtimeId: crypto.randomUUID() }),
  )
  await desk.host.load()
  // Ask before the statuses change: `counted` settles at once unless the list is full and a pane
  // with a runtime is still starting.
  const counted = desk.host.counted()
  expect(desk.host.createTerminal()).toBeUndefined()
  for (const pane of desk.host.terminals.resources.value) pane.status = 'Unavailable'
  await counted
  expect(desk.host.createTerminal()).toBeDefined()
})

it('takes a new name once that is saved', async () => {
  await desk.host.load()
  await desk.host.resourceAction(fresh, 'rename', '  ')
  // The blank name before saved nothing, so one record is expected; this one is trimmed and cut
  // from 81 characters to 80.
  await desk.host.resourceAction(fresh, 'rename', ` ${'n'.repeat(81)} `)
  expect(applied).toMatchObject([{ resource: { title: 'n'.repeat(80) } }])
  // Saving comes before the pane takes the name, so a failure leaves the old label and is
  // reported.
  apply.mockRejectedValueOnce(new Error('The disk is full.'))
  await desk.host.resourceAction(fresh, 'rename', 'Logs')
  expect([desk.host.resources[1]?.label, tabs.report.mock.calls]).toEqual([
    'n'.repeat(80),
    [['The disk is full.']],
  ])
})

it('removes a terminal only once its process has ended', async () => {
  await desk.host.load()
  terminate.mockResolvedValueOnce({ ok: false, error: 'Not now.' })
  await desk.host.resourceAction(ran, 'remove')
  // A mounted view is asked in place of the bridge, and its `false` keeps the pane, the record and
  // the tab.
  const mounted = { terminate: vi.fn(async () => false) }
  desk.host.terminals.views.set(ran, mounted)
  await desk.host.resourceAction(ran, 'remove')
  expect([desk.host.resources.length, applied, tabs.close.mock.calls]).toEqual([2, [], []])

  mounted.terminate.mockResolvedValueOnce(true)
  await desk.host.resourceAction(ran, 'remove')
  expect([desk.host.resources.length, applied]).toEqual([1, [{ type: 'remove', id: ran }]])
  expect(tabs.close.mock.calls).toEqual([[ran]])
})
