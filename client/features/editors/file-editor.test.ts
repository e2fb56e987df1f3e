/*
 * Mounts the file editor with different props and checks which view it shows, what it emits and
 * what it puts into the errors store; a table at the end checks fileSize by itself. Every mount
 * goes through open, which makes a new Pinia the active one and gives the same to the component. A
 * later useErrorsStore in the test therefore reads the store that the component writes to, without
 * entries from earlier tests.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { useErrorsStore } from '@zarvo/modules/errors'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import type { SourceFile } from './file-editors.ts'
import FileEditor from './FileEditor.vue'
import { fileSize } from './image-details.ts'

function open(props: InstanceType<typeof FileEditor>['$props']) {
  const pinia = createPinia()
  setActivePinia(pinia)
  return mount(FileEditor, { props, global: { plugins: [pinia] }, attachTo: document.body })
}
const file: SourceFile = { revision: '7', source: '# Peas' }
const image = { dataUrl: 'data:image/png;base64,AAAA', bytes: 1536 }

// The ending of the path picks the view, in capitals too. No file, or one with neither source nor
// image, gives the empty state.
test.each([
  ['notes.MD', file, '.markdown-editor'],
  ['notes.mdx', file, '.code-editor'],
  ['peas.png', { revision: '7', image }, '.image-viewer'],
  ['peas.txt', null, '.empty-state'],
  // Whatever is typed into it could not be saved.
  ['peas.txt', { revision: '7' }, '.empty-state'],
])('%s shows in the editor for it', (path, shown, view) => {
  const wrapper = open({ path, file: shown })
  expect(wrapper.find('.file-editor-view').element.firstElementChild?.matches(view)).toBe(true)
})

test('a file that is renamed stays as it is shown, until its name makes it another kind', async () => {
  const wrapper = open({ path: 'a.txt', identity: 'home:a', file })
  // Looks the element up anew at each call, so that toBe tells whether the same editor was kept or
  // another one was built.
  const editor = () => wrapper.find('.code-editor').element
  const before = editor()
  await wrapper.setProps({ path: 'b.txt' })
  expect(editor()).toBe(before)
  await wrapper.setProps({ path: 'b.css' })
  expect(editor()).not.toBe(before)
})

test('a draft over another revision says so, and a failed read can be tried again', async () => {
  // The draft was begun from revision 6 while the file is at 7, which brings up the alert.
  const wrapper = open({ path: 'a.txt', file, draft: { revision: '6', code: 'Beans' }, busy: true })
  const discard = wrapper.get<HTMLButtonElement>('[role=alert] > button')
  expect([discard.element.disabled, wrapper.get('.cm-content').text()]).toEqual([true, 'Beans'])
  // The button must be enabled first, as trigger does nothing on a disabled element.
  await wrapper.setProps({ busy: false, error: 'It is gone.' })
  await discard.trigger('click')
  const errors = useErrorsStore()
  await errors.act(errors.entries[0]!.id)
  await flushPromises()
  expect([wrapper.emitted('discard'), wrapper.emitted('reload')]).toEqual([[[]], [[]]])
})

test('what was typed can be read though its file is gone, and only a file in front tells that', async () => {
  const draft = { revision: '6', code: 'Beans' }
  const wrapper = open({ path: 'a.txt', draft, error: 'It is gone.', active: false })
  expect(wrapper.get('.cm-content').text()).toBe('Beans')
  const errors = useErrorsStore()
  expect(errors.entries).toEqual([])
  await wrapper.setProps({ active: true })
  expect(errors.entries).toMatchObject([{ message: 'It is gone.' }])
})

// Both limits belong to the larger unit: 1023 is still bytes, while 1024 * 1024 is no longer below
// a megabyte and gives 1.0 MB.
test.each([
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1024 * 1024, '1.0 MB'],
])('%i bytes are %s', (bytes, text) => expect(fileSize(bytes, 'en-US')).toBe(text))
