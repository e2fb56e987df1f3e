/*
 * Mounts the view of one file over a content service held in memory and checks what its reader
 * gets: an editor for a text, a size above which it can only be read, a new try after a failed
 * download, and an address for a film that lasts. The window is opened and filled first, then the
 * view is mounted on the file as it stands at that moment. Props do not follow the store here, so
 * a test that saves or renames hands over the new resource itself.
 */
import { EditorView } from '@codemirror/view'
import { mount } from '@vue/test-utils'
import type { FileResource } from '@zarvo/content-domain/resources'
import { inboxIdOf } from '@zarvo/content-engine/store/file'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { openWindow } from '../testing/index.ts'
import ContentFileView from './ContentFileView.vue'

/** A Desk with one file, and that in its view. */
async function openView(title: string, mediaType: string, text: string, draft?: string) {
  const service = contentServiceInMemory({
    services: {
      // Tells the window of each commit, as a step from `cursor - 1` to `cursor`. The timer is
      // needed because `window` is the constant declared below, which a call during setup could
      // not read yet.
      committed({ storeId, sequence: cursor }) {
        setTimeout(() => void window.hear({ storeId, workIds: [], after: cursor - 1, cursor }))
      },
    },
  })
  const window = openWindow(service.bridge, journalInMemory())
  const { navigation, store } = window
  await navigation.initialize()
  // `btoa` takes one byte per character, and the texts here are plain ASCII, so a text's length is
  // also its size in bytes.
  const upload = { mediaType, base64: btoa(text) }
  await navigation.createWork('Garden', { files: [{ title, upload }] })
  const file = () => store.resources.find(({ kind }) => kind === 'file') as FileResource
  // Compared with `undefined`, so that an empty draft counts as one too. It is made before
  // mounting, so that the view finds it there from the start.
  if (draft !== undefined) {
    const { revision } = file()
    navigation.edit(file(), { kind: 'file', revision, code: draft, mediaType })
  }
  const wrapper = mount(ContentFileView, {
    props: { navigation, resource: file(), versionId: file().currentVersion.id },
    slots: { 'header-actions': '{{ notice }}' },
    global: { plugins: [createPinia()] },
    attachTo: document.body,
  })
  return { navigation, file, wrapper }
}

/** A text file of one line, so long. */
async function openFile(length: number, draft?: string) {
  const opened = await openView('peas.txt', 'text/plain', 'x'.repeat(length), draft)
  const { wrapper } = opened
  const editor = () => EditorView.findFromDOM(wrapper.element as HTMLElement)
  await vi.waitFor(() => expect(editor()).toBeTruthy())
  return {
    ...opened,
    // Looked up at each call, so that a test reads the editor that is in the page now, also if the
    // view has put up another one.
    editor: () => editor()!,
    text: () => editor()!.state.doc.toString(),
  }
}

test('a text is written in the shared document, and saving it reloads nothing', async () => {
  const { navigation, file, wrapper, editor, text } = await openFile(3)
  await vi.waitFor(() => expect(editor().state.readOnly).toBe(false))
  // Spied on only after the editor can be written in, so that the first read of the file is not
  // counted.
  const download = vi.spyOn(navigation, 'download')
  editor().dispatch({ changes: { from: 3, insert: '!' } })
  const { id } = file().currentVersion
  // Nobody calls `save` here: the new version id shows that the typed text was saved by itself.
  await vi.waitFor(() => expect(file().currentVersion.id).not.toBe(id))
  await wrapper.setProps({ resource: file(), versionId: file().currentVersion.id })
  expect([text(), navigation.drafts.size, download.mock.calls]).toEqual(['xxx!', 0, []])
})

test('a draft that was left from before is edited as one until it is saved', async () => {
  const { navigation, file, wrapper, editor, text } = await openFile(3, 'Beans')
  expect(text()).toBe('Beans')
  // Position 5 is the end of 'Beans'. The change must be in the drafts at once, as nothing is
  // awaited before the next line.
  editor().dispatch({ changes: { from: 5, insert: '!' } })
  expect(navigation.drafts.get(file().id)).toMatchObject({ code: 'Beans!' })
  await navigation.save(file())
  await wrapper.setProps({ resource: file(), versionId: file().currentVersion.id })
  await vi.waitFor(() => expect(editor().state.readOnly).toBe(false))
  expect([text(), navigation.drafts.size]).toEqual(['Beans!', 0])
})

// The limit itself still counts as editable: 1,048,576 bytes can be written, one more cannot.
test.each([
  [1024 * 1024, false],
  [1024 * 1024 + 1, true],
])('of %i bytes a text is only read: %s', async (length, isTooLong) => {
  const { wrapper, editor } = await openFile(length)
  // An editor may start as read-only and open up later, so the shorter text is waited for. The
  // longer one has no such change to wait for.
  if (!isTooLong) await vi.waitFor(() => expect(editor().state.readOnly).toBe(false))
  expect([editor().state.readOnly, wrapper.text().includes('Over 1 MiB')]).toEqual([
    isTooLong,
    isTooLong,
  ])
})

test('a file that could not be had shows once the cloud can be reached again', async () => {
  const service = contentServiceInMemory()
  const isOnline = ref(false)
  const { navigation } = openWindow(service.bridge, journalInMemory(), {
    isOnline: () => isOnline.value,
  })
  const id = crypto.randomUUID()
  const parentId = inboxIdOf(service.store.identity.storeId)
  const upload = { mediaType: 'text/plain', base64: btoa('peas') }
  service.saveElsewhere([{ type: 'create-file', id, parentId, title: 'peas.txt', upload }])
  await navigation.initialize()
  await navigation.loadWork(parentId)
  const resource = navigation.resource(id) as FileResource
  // Set before mounting, so that it is the view's first read that fails.
  service.fail('download', 'Away')
  const wrapper = mount(ContentFileView, {
    props: { navigation, resource, versionId: resource.currentVersion.id },
    global: { plugins: [createPinia()] },
    attachTo: document.body,
  })
  const editor = () => EditorView.findFromDOM(wrapper.element as HTMLElement)
  await new Promise((resolve) => setTimeout(resolve))
  expect(editor()).toBeNull()
  // The preview reads again when `isOnline` turns true while an error stands, without any new
  // props.
  isOnline.value = true
  await vi.waitFor(() => expect(editor()?.state.doc.toString()).toBe('peas'))
})

test('a film goes on while things around it change, and while it is renamed', async () => {
  const { navigation, file, wrapper } = await openView('peas.mp4', 'video/mp4', 'frames')
  const address = () => wrapper.find('video').attributes('src')
  await vi.waitFor(() => expect(address()).toMatch(/^blob:/))
  const before = address()
  await navigation.createChild('page', 'Beds')
  await navigation.renameResource(file(), 'beans.mp4')
  // Renaming makes no new version, so only the resource is handed over. Bytes and media type stay
  // equal, and the address with them; a new one would start the film anew.
  await wrapper.setProps({ resource: file() })
  expect(address()).toBe(before)
})
