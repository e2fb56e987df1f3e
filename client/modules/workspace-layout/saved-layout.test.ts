/*
 * Checks the reading of saved layouts: a good one comes back reduced to its known fields, and a
 * wrong one throws. The fixtures form one valid layout with a terminal, a file and a view, and the
 * tables break it in one place at a time. The last test reads single panes with `/home/ada` as the
 * only root.
 */
import { expect, test } from 'vitest'
import { parseSavedPane, parseWorkLayout } from './index.ts'

/**
 * Pads with hyphens to 16 characters, so 'file' gets 12 of them. The 5 characters of 'short' are
 * refused below.
 */
const id = (name: string) => name.padEnd(16, '-')
const terminal = { id: id('terminal'), name: 'Logs', directory: '/srv' }
const file = { id: id('file'), name: '', weight: 1, file: '/home/ada/notes.md' }
const view = { id: 'terminal', title: ' Work ', stacked: true, activeId: file.id }
const reference = { resourceId: terminal.id }
const legacy = { sessionId: 'sesOld', title: '', directory: '/' }
const session = { sessionId: 'agent:opencode:local:1', title: '', directory: '/' }

test('what was kept comes back, without what does not belong there', () => {
  // `agentToken` and `status` must disappear, and the old agent session has no provider name, so
  // that one is filled in.
  const saved = {
    resources: [{ ...terminal, agentToken: 'secret', status: 'Running', agent: legacy }],
    views: [{ ...view, panes: [reference, file] }],
  }
  const layout = parseWorkLayout(JSON.parse(JSON.stringify(saved)), '/home/ada')
  expect(layout.resources).toEqual([
    { ...terminal, agent: { ...legacy, providerName: 'OpenCode' } },
  ])
  const [{ title, panes, layout: tiles } = {}] = layout.views
  expect([title, panes]).toEqual(['Work', [reference, file]])
  // The view has no layout of its own; `stacked` makes it a column, in the order of its panes.
  expect(tiles).toMatchObject({
    direction: 'column',
    children: [{ pane: terminal.id }, { pane: file.id }],
  })
  // What was read is itself valid input, and reading it again changes nothing. This time the
  // layout is present and gets checked instead of built.
  expect(parseWorkLayout(layout, '/home/ada')).toEqual(layout)
})

// Each object replaces the resources or the views of a valid layout, and the message shows which
// check stopped it. The nine views share one id, yet their number is refused before any id is
// compared.
test.each<[string, object]>([
  ['Invalid Desk resource', { resources: [{ ...terminal, file: '' }] }],
  ['Invalid Desk resource', { resources: [terminal, terminal] }],
  ['Invalid view references', { views: [{ ...view, panes: [null] }] }],
  ['Invalid view resource reference', { views: [{ ...view, panes: [reference, reference] }] }],
  [
    'Views contain only resource or document references',
    { views: [{ ...view, panes: [{ ...file, id: terminal.id }] }] },
  ],
  ['Invalid terminal tab', { views: [{ ...view, title: ' ', panes: [file] }] }],
  ['Invalid terminal tab', { views: [{ ...view, id: 'terminal:short', panes: [file] }] }],
  ['Duplicate view pane', { views: [{ ...view, panes: [file, file] }] }],
  ['Invalid active terminal', { views: [{ ...view, panes: [reference] }] }],
  ['Invalid terminal grid', { views: [{ ...view, gridColumns: 5, panes: [file] }] }],
  ['Invalid terminal layout', { views: [{ ...view, layout: null, panes: [file] }] }],
  ['Invalid terminal tabs', { views: Array.from({ length: 9 }, () => ({ ...view, panes: [] })) }],
])('%s refuses everything', (message, wrong) => {
  expect(() => parseWorkLayout({ resources: [terminal], views: [], ...wrong })).toThrow(message)
})

// The root itself is no file in it, and `/home/adam` shares only its first letters. A session of
// the newer kind must name its provider.
test.each([
  [true, { file: '/home/ada/notes.md' }],
  [false, { file: '/home/ada' }],
  [false, { file: '/home/ada/../bob/notes.md' }],
  [false, { file: '/home/adam/notes.md' }],
  [false, { file: '/home/ada/notes.md', profile: 'zsh' }],
  [true, { directory: 'C:\\Users\\ada' }],
  [false, { directory: '~/notes' }],
  [false, { directory: 'notes' }],
  [true, { agent: { ...session, providerName: 'OpenCode' } }],
  [false, { agent: session }],
  [false, { runtimeId: 'short' }],
])('%s: %o', (isRight, fields) => {
  const parse = () => parseSavedPane({ id: id('a'), name: '', weight: 1, ...fields }, '/home/ada')
  if (isRight) expect(parse()).toMatchObject(fields)
  else expect(parse).toThrow('Invalid terminal pane')
})
