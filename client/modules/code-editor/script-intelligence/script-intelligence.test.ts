/*
 * Runs the script features inside a mounted editor with a provider made of mocks. `answer` sets
 * what the tools know, `type` and `press` act as the person, and the tests wait for the list,
 * tooltip or status bar to follow. Editor and mocks are shared by the helpers and renewed before
 * each test.
 */
import { acceptCompletion, currentCompletions, startCompletion } from '@codemirror/autocomplete'
import { EditorView, runScopeHandlers } from '@codemirror/view'
import { mount, type VueWrapper } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import CodeEditor from '../CodeEditor.vue'
import { type CodeToolsAnswer, type CodeToolsProvider, codeToolsKey } from './code-tools.ts'

const request = vi.fn<CodeToolsProvider['request']>()
const open = vi.fn<CodeToolsProvider['open']>()
let wrapper: VueWrapper
let view: EditorView

beforeEach(() => {
  // Questions a test does not care about, such as the check for problems, get an empty answer.
  request.mockReset().mockResolvedValue({})
  open.mockReset()
  wrapper = mount(CodeEditor, {
    props: { code: '', language: 'typescript', file: 'src/main.ts', readOnly: false },
    global: { provide: { [codeToolsKey as symbol]: { request, open } } },
    attachTo: document.body,
  })
  view = EditorView.findFromDOM(wrapper.element as HTMLElement)!
  // Vitest runs the returned function after the test, which takes the editor out of the page.
  return () => wrapper.unmount()
})

/** Answers one kind of question; what others ask stays open. */
function answer(action: string, known: CodeToolsAnswer | Error) {
  request.mockImplementation((query) => {
    // An answer to another question would clear the status bar, and a message under test with it.
    if (query.action !== action) return new Promise(() => {})
    return known instanceof Error ? Promise.reject(known) : Promise.resolve(known)
  })
}
const asked = (action: string) => request.mock.calls.filter(([query]) => query.action === action)
const status = () => wrapper.get('.code-status-hint').text()
const tooltip = () => document.querySelector('[role=tooltip]')?.textContent
/**
 * Gives back whether a binding took the key.
 */
const press = (key: string) =>
  runScopeHandlers(view, new KeyboardEvent('keydown', { key }), 'editor')

function type(insert: string) {
  const from = view.state.selection.main.head
  const selection = { anchor: from + insert.length }
  // Both completion and signatures look for this user event; a plain change would not start them.
  view.dispatch({ changes: { from, insert }, selection, userEvent: 'input.type' })
}

test('completions are asked for where a name can follow, and replace what they are for', async () => {
  // The first item covers the point at 4 as well, the second just the word.
  const completions = [{ label: 'bloom', apply: '?.bloom', from: 4, to: 5 }, { label: 'bend' }]
  answer('complete', { completions })
  type('rose ')
  // After a space nothing is offered unasked, so the list is opened on purpose.
  expect(startCompletion(view)).toBe(true)
  await vi.waitFor(() => expect(currentCompletions(view.state)).toHaveLength(2))
  expect(asked('complete')).toMatchObject([[{ source: 'rose ', position: 5, drafts: [] }]])
  view.dispatch({ changes: { from: 0, to: 5 } })
  request.mockClear()

  type('rose.')
  await vi.waitFor(() => expect(currentCompletions(view.state)).toHaveLength(2))
  expect(asked('complete')).toHaveLength(1)
  // "bend" does not fit these letters, and the list is narrowed without another request.
  type('bl')
  await vi.waitFor(() => expect(currentCompletions(view.state)).toHaveLength(1))
  // The point and "bl" give way to "?.bloom", so the point is not doubled.
  expect([acceptCompletion(view), view.state.doc.toString()]).toEqual([true, 'rose?.bloom'])
  expect(asked('complete')).toHaveLength(1)
})

test('a call shows its signature until the caret goes on', async () => {
  answer('signature', { signature: 'plant(count: number)' })
  type('plant(')
  await vi.waitFor(() => expect(tooltip()).toBe('plant(count: number)'))
  expect([press('Escape'), tooltip()]).toEqual([true, undefined])
  type('1,')
  await vi.waitFor(() => expect(tooltip()).toBe('plant(count: number)'))
  view.dispatch({ selection: { anchor: 0 } })
  expect(tooltip()).toBeUndefined()
  type('(')
  // The question was asked with the caret at 1; the caret leaves before the answer is there, so
  // the answer is dropped.
  view.dispatch({ selection: { anchor: 0 } })
  await Promise.resolve()
  expect(tooltip()).toBeUndefined()
})

test('what the tools cannot tell stands in the status bar until they can', async () => {
  expect(status()).toBe('Ctrl+Space suggestions · F12 definition')
  // An answer without a definition differs from a failure and has its own message.
  answer('definition', {})
  press('F12')
  await vi.waitFor(() => expect(status()).toBe('No definition in this project.'))
  // An error without words of its own falls back to the general message.
  answer('definition', new Error(''))
  press('F12')
  await vi.waitFor(() => expect(status()).toBe('Language service unavailable.'))
  answer('definition', { definition: 'rose.ts' })
  press('F12')
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith('rose.ts'))
  // The successful answer has reported an empty message, which brings the hints back.
  expect(status()).toContain('Ctrl+Space suggestions')
})
