/*
 * Mounts the inspector with one fixed inspection, presses its buttons by name and compares the
 * emitted events and the shown text. The first test uses a project folder that holds the files;
 * the second uses one that does not and also sets `busy`.
 */
import type { RuntimeInspection } from '@zarvo/contracts/daemon/source'
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { RuntimeInspector } from './index.ts'

const callsite = { file: '/garden/src/App.vue', line: 12, column: 5 }
const inspection: RuntimeInspection = {
  instanceId: 'b',
  url: 'http://localhost:5173/',
  hierarchy: [
    { instanceId: 'a', label: 'body' },
    { instanceId: 'b', label: 'button' },
  ],
  components: [
    { instanceId: 'c', name: 'Save', file: '/garden/src/Save.vue', props: { label: 'Save' } },
    { instanceId: 'd', name: 'Beds', props: {}, callsite },
  ],
  box: { x: -0.004, y: 4.5, width: 12.346, height: 10 },
  styles: {},
}

function inspector(projectRoot: string, busy = false) {
  const view = mount(RuntimeInspector, { props: { inspection, projectRoot, busy } })
  const buttons = view.findAll('button')
  // A button goes by its `aria-label`, or else by its text. The list is taken once after mounting,
  // so buttons that appear later are not found.
  const press = (text: string) =>
    buttons
      .find((button) => (button.attributes('aria-label') ?? button.text()) === text)!
      .trigger('click')
  return { view, press }
}

test('elements and places in the source can be gone to', async () => {
  const { view, press } = inspector('/garden')
  await press('body')
  await press('Refresh inspection')
  await press('src/Save.vue')
  await press('src/App.vue:12:5')
  await press('Edit Beds callsite in source')
  // Refreshing asks for `b`, the inspected element itself. `source` gets the line without the
  // column, while `author` gets the whole callsite.
  expect(view.emitted()).toMatchObject({
    inspect: [['a'], ['b']],
    source: [['/garden/src/Save.vue'], ['/garden/src/App.vue', 12]],
    author: [[callsite]],
  })
  // 12.346 is rounded to 12.35, and -0.004 becomes 0 without a minus sign.
  expect(view.text()).toContain('12.35 × 10 pxat 0, 4.5')
  expect(view.findAll('li details')).toHaveLength(1)
})

test('paths are whole outside the project, and nothing can be pressed during an edit', async () => {
  // `/gard` begins the text of `/garden` but is not its parent folder, so the path must not be
  // shortened.
  const { view, press } = inspector('/gard', true)
  await press('body')
  await press('/garden/src/Save.vue')
  expect([view.emitted('inspect'), view.emitted('source')]).toEqual([undefined, undefined])
})
