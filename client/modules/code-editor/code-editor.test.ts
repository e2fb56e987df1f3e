/*
 * Mounts the editor in the page, finds the CodeMirror view inside it and changes that view
 * directly, as typing would. The tests then compare what the component emits with the text a file
 * should hold, or read the caret and the status text. Positions given to the view count a line
 * break as one and leave out a byte order mark, while emitted text has both as the file does.
 */
import { EditorView } from '@codemirror/view'
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import CodeEditor from './CodeEditor.vue'

function openEditor(props: Partial<InstanceType<typeof CodeEditor>['$props']> = {}) {
  const wrapper = mount(CodeEditor, {
    props: { code: 'one\r\ntwo', language: 'text', readOnly: false, ...props },
    attachTo: document.body,
  })
  const view = EditorView.findFromDOM(wrapper.element)!
  // An emission is recorded as a list of arguments; flattened, they form one list of texts in the
  // order they were sent.
  return { wrapper, view, reported: () => wrapper.emitted('update:code')?.flat() ?? [] }
}

test('edits come with the file’s own line breaks, and what comes back is no change', async () => {
  const { wrapper, view, reported } = openEditor({ code: '\ufeffone\r\ntwo' })
  // Position 3 is the end of "one", and five letters further, at 8, the caret stands behind
  // "more".
  view.dispatch({ changes: { from: 3, insert: '\nmore' }, selection: { anchor: 8 } })
  expect(reported()).toEqual(['\ufeffone\r\nmore\r\ntwo'])
  await wrapper.setProps({ code: '\ufeffone\r\nmore\r\ntwo' })
  // Only "!" at the end is new, so the caret at 8 has no reason to move.
  await wrapper.setProps({ code: 'one\nmore\ntwo!' })
  expect([view.state.doc.toString(), view.state.selection.main.head]).toEqual([
    'one\nmore\ntwo!',
    8,
  ])
  expect(reported()).toHaveLength(1)
  // The file that came last has "\n" breaks and no mark, so the next edit is written that way.
  view.dispatch({ changes: { from: 0, insert: '\n' } })
  expect(reported().at(-1)).toBe('\none\nmore\ntwo!')
})

test('breaks of several kinds stay as they are, but for those that are edited', () => {
  const { view, reported } = openEditor({ code: 'one\ntwo\r\nthree\rfour\r\n' })
  // Both places refer to the text before the change: 13 is the end of "three". The new break
  // becomes "\n", as the file's first one is, and the "\r" behind it stays.
  view.dispatch({
    changes: [
      { from: 0, insert: 'A' },
      { from: 13, insert: '!\nmore' },
    ],
  })
  expect(reported()).toEqual(['Aone\ntwo\r\nthree!\nmore\rfour\r\n'])
  view.dispatch({ changes: { from: 4, to: 5 } })
  expect(reported().at(-1)).toBe('Aonetwo\r\nthree!\nmore\rfour\r\n')
})

test.each([
  [{ line: 2, column: 3 }, 6],
  [{ line: 1000, column: 5 }, 7],
  [{ line: 0, column: -1 }, 0],
])('the caret goes to %o as far as the text reaches', async (location, place) => {
  const { wrapper, view } = openEditor({ location })
  expect(view.state.selection.main.head).toBe(place)
  view.dispatch({ selection: { anchor: 1 } })
  // A new object with the same values counts as a new request, and brings the caret back from 1.
  await wrapper.setProps({ location: { ...location } })
  expect(view.state.selection.main.head).toBe(place)
})

test('without a word about it the text is read-only, and the language comes with the name', async () => {
  const { wrapper, view } = openEditor({ readOnly: undefined, file: 'src/main.py' })
  expect([view.state.readOnly, wrapper.text()]).toEqual([
    true,
    expect.stringContaining('Read-only'),
  ])
  await expect.poll(() => wrapper.text()).toContain('Python')
  // No language claims this name, so the `language` property decides again.
  await wrapper.setProps({ file: 'notes' })
  await nextTick()
  expect(wrapper.text()).toContain('TEXT')
})
