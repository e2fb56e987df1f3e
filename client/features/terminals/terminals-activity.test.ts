/*
 * Mounts the terminals list with 45 terminals of this computer and one of a server, and checks
 * what its rows show and which events it emits. Both tests go through open, which leaves only the
 * removal function to the caller. The server's lists come as promises, so its row can be looked
 * for only after flushPromises.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent } from 'vue'
import type { TerminalResource } from './desk-terminals.ts'
import type { TerminalServers } from './server-terminals.ts'
import TerminalsActivity from './TerminalsActivity.vue'

/** A menu opens over the page, which a simulated document cannot do. */
const EditorMenu = defineComponent({
  emits: ['select'],
  methods: { openAt: () => undefined },
  render: () => null,
})

const resource = (id: string): TerminalResource => ({
  id,
  label: id,
  agent: false,
  status: 'Running',
  running: true,
  selected: false,
  canStart: true,
  canSplit: true,
})
/**
 * As it isn't running, its row reads Stopped.
 */
const far = { title: 'Far', directory: '/', running: false }

function open(remove: TerminalServers['remove']) {
  return mount(TerminalsActivity, {
    global: { stubs: { EditorMenu } },
    props: {
      local: { label: 'Here' },
      resources: Array.from({ length: 45 }, (_, index) => resource(`near ${index}`)),
      renameTerminal: async () => undefined,
      servers: {
        servers: async () => ({ online: [{ id: 'server', name: 'Server' }], offline: false }),
        terminals: async () => [{ ...far, id: 'far' }],
        remove,
      },
      active: true,
    },
  })
}

it('shows twenty terminals of a computer, and twenty more each time', async () => {
  const activity = open(undefined)
  // Looked up anew on each call, since the row's text changes with every click and the row goes in
  // the end.
  const more = () => activity.findAll('.tree-row').find((row) => row.text().startsWith('Show'))
  // Of 45 terminals 20 show, so 25 are left; the first click shows 40 and leaves 5.
  expect(more()?.text()).toBe('Show 25 more')
  await more()?.trigger('click')
  expect(more()?.text()).toBe('Show 5 more')
  await more()?.trigger('click')
  expect(more()).toBeUndefined()
  activity.unmount()
})

it('takes a removed terminal away at once, and brings it back when that failed', async () => {
  let fail = (_failure: Error) => {}
  // Keeping reject in fail holds the removal open, so that the list can be checked before it
  // fails.
  const remove = vi.fn(() => new Promise((_, reject) => (fail = reject)))
  const activity = open(remove)
  await flushPromises()
  const row = () => activity.findAll('.tree-row').find((each) => each.text().includes('Far'))
  expect(row()?.text()).toContain('Stopped')
  await row()?.trigger('contextmenu')
  // The stub draws nothing, so the choice is emitted on it directly.
  activity.findAllComponents(EditorMenu).at(-1)?.vm.$emit('select', 'remove')
  await flushPromises()
  // The row is gone and the event is out although the removal hasn't settled.
  expect([row(), activity.emitted('removed')?.length]).toEqual([undefined, 1])
  fail(new Error('Away'))
  await flushPromises()
  expect(row()).toBeDefined()
  expect(activity.emitted('failed')).toEqual([['This terminal couldn’t be removed. Try again.']])
  activity.unmount()
})
