/*
 * Runs the checks of view-records over values they must keep, tidy or refuse. Shared valid samples
 * are spread into each case, so a refused value differs from a good one in a single respect. The
 * last test repeats two over-limit values with `isCore` set, where they must pass.
 */
import { expect, test } from 'vitest'
import { ICON } from './testing.ts'
import {
  itemInstance,
  pluginDockState,
  pluginHeaderActions,
  pluginSectionState,
  pluginViewInstance,
} from './view-records.ts'

const action = { id: 'go', title: 'Go', icon: ICON }
const dock = { height: 32, expanded: false }
/**
 * `units` is the length of the whole address, its prefix of 22 characters included, so
 * `png(16_385)` is exactly one over the limit for a logo.
 */
const png = (units: number) => 'data:image/png;base64,'.padEnd(units, 'A')

test('an item opens in a tab of its own, however long its title is', () => {
  const instance = itemInstance(
    'task',
    { id: crypto.randomUUID(), title: `${'a'.repeat(119)}😀` },
    {},
  )
  // The emoji takes two UTF-16 units, making the title 121 long. A plain cut at 120 would leave
  // half of it, so the whole emoji has to go.
  expect(pluginViewInstance(instance).title).toBe('a'.repeat(119))
})

test('what a view says of itself is kept as far as it says something', () => {
  expect(pluginViewInstance({ key: 'a', title: 'A' })).toEqual({
    key: 'a',
    title: 'A',
    state: null,
  })
  // `pressed: false` stays because it marks a toggle that is off, while `active: false` says
  // nothing and is dropped.
  expect(
    pluginHeaderActions([{ ...action, pressed: false, active: false, disabled: true }]),
  ).toEqual([{ ...action, pressed: false, disabled: true }])
  const card = { title: 'Card', summary: '', actions: [{ id: 'b', title: 'B' }] }
  expect(
    pluginDockState({ ...dock, hidden: false, actions: [{ ...action, image: png(99) }], card }),
  ).toEqual({
    ...dock,
    actions: [{ ...action, image: png(99) }],
    card: { title: 'Card', actions: [{ id: 'b', title: 'B' }] },
  })
  // Heights are rounded to whole numbers, so 0.4 becomes 0 and 600.5 becomes 601.
  expect([0, 0.4, 600.5, 1200].map((height) => pluginSectionState({ height }).height)).toEqual([
    0, 0, 601, 1200,
  ])
})

// The state of 4095 letters fails because its two JSON quotes bring it to 4097 bytes, one over the
// limit. The card that repeats the dock's own action fails because both share one set of ids.
test.each<[(value: never, isCore?: boolean) => unknown, object, string]>([
  [pluginViewInstance, { key: 'a:b', title: 'A' }, 'Invalid plugin view instance.'],
  [pluginViewInstance, { key: 'a', title: ' ' }, 'Invalid plugin view instance.'],
  [pluginViewInstance, { key: 'a', title: 'A', state: 'a'.repeat(4095) }, 'size limit'],
  [pluginHeaderActions, Array(7).fill(action), 'up to six actions'],
  [pluginHeaderActions, [action, action], 'Invalid or duplicate heading action.'],
  [pluginHeaderActions, [{ ...action, url: 'a' }], 'Unsupported plugin manifest field.'],
  [pluginDockState, { ...dock, height: 31.5 }, 'Invalid note dock size.'],
  [pluginDockState, { height: 40 }, 'Invalid note dock size.'],
  [
    pluginDockState,
    { ...dock, actions: [{ ...action, image: 'data:image/jpeg;base64,A' }] },
    'Invalid note dock action image.',
  ],
  [pluginDockState, { ...dock, actions: [{ ...action, image: png(16_385) }] }, 'action image'],
  [
    pluginDockState,
    { ...dock, actions: [action], card: { title: 'A', actions: [action] } },
    'Invalid or duplicate note dock card action.',
  ],
  [
    pluginDockState,
    { ...dock, card: { title: 'A', document: { version: 2, editorState: '' } } },
    'Invalid note dock card.',
  ],
  [pluginSectionState, { height: 1200.1 }, 'Invalid note section height.'],
  [pluginSectionState, { height: Number.NaN }, 'Invalid note section height.'],
])('%o refuses %j', (check, value, sentence) => {
  // `toThrow` with a string looks for it anywhere in the message, so some rows give only a part.
  expect(() => check(value as never)).toThrow(sentence)
})

test('the application’s own plugins may say more at once', () => {
  const state = 'a'.repeat(4095)
  expect(pluginViewInstance({ key: 'a', title: 'A', state }, true).state).toBe(state)
  const actions = [{ ...action, image: png(16_385) }]
  expect(pluginDockState({ ...dock, actions }, true).actions).toHaveLength(1)
})
