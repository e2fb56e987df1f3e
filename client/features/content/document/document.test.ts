import { contentDocument } from '@zarvo/contracts/daemon'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { flushPromises } from '@vue/test-utils'
import { effectScope, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { type DocumentResource, useContentDocument } from './use-content-document.ts'
import { useInlineTitle, useTitleFocus } from './use-inline-title.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A note with what its page does for it. */
async function openNote() {
  const service = contentServiceInMemory()
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  const settle = () => vi.advanceTimersByTimeAsync(0)
  await navigation.initialize()
  await navigation.createWork('Garden')
  const id = navigation.createUntitled('page')!
  await settle()
  const resource = () => store.resource(id) as DocumentResource
  const scope = effectScope()
  const [document, title] = scope.run(() => [
    useContentDocument(navigation, resource),
    useInlineTitle(navigation, resource),
  ])!
  const write = (text: string) =>
    document.edit({ body: '', bodyEditorState: contentDocument(text).editorState })
  const saved = () => {
    const item = resource()
    return item.kind === 'page' && item.document.editorState
  }
  return { service, navigation, store, id, resource, document, title, write, saved, settle, scope }
}

test('what is written is saved once the person pauses, and not within a composition', async () => {
  const { navigation, document, write, saved, scope } = await openNote()
  write('Peas')
  expect(document.draft.value).toBeDefined()
  await vi.advanceTimersByTimeAsync(600)
  write('Peas and')
  document.composing.value = true
  await vi.advanceTimersByTimeAsync(2000)
  expect(saved()).not.toContain('Peas')
  document.composing.value = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(saved()).toContain('Peas and')
  expect([navigation.drafts.size, document.status.value]).toEqual([0, 'Saved on this device'])
  scope.stop()
})

test('what others saved meanwhile is not written over before the person has seen it', async () => {
  const { service, navigation, id, resource, document, write, saved, scope } = await openNote()
  write('Mine')
  const command = { type: 'set-page' as const, id, document: contentDocument('Theirs') }
  await navigation.follow(service.saveElsewhere([command]))
  await vi.advanceTimersByTimeAsync(5000)
  expect([document.conflicted.value, saved()]).toEqual([true, command.document.editorState])
  expect(document.model.value.bodyEditorState).toContain('Mine')
  navigation.useLatestRevision(resource())
  await vi.advanceTimersByTimeAsync(1000)
  expect(saved()).toContain('Mine')
  scope.stop()
})

test('a title shows everywhere while it is typed, and is saved or taken back', async () => {
  const { navigation, id, resource, title, settle, scope } = await openNote()
  title.edit({ title: 'Sweet\npeas', titleMentions: [] })
  expect([navigation.resourceTitle(id), resource().title]).toEqual(['Sweet peas', 'Untitled'])
  title.cancel()
  expect([navigation.resourceTitle(id), await title.commit()]).toEqual(['Untitled', undefined])
  title.edit({ title: ' ', titleMentions: [] })
  expect(await title.commit()).toBeUndefined()
  title.edit({ title: 'Peas', titleMentions: [] })
  void title.commit()
  await settle()
  expect([resource().title, title.model.value.title]).toEqual(['Peas', 'Peas'])
  scope.stop()
})

test('something new asks for its name once its title can take it', async () => {
  const { navigation, id, scope } = await openNote()
  const isReady = shallowRef(false)
  const selectAll = vi.fn()
  scope.run(() =>
    useTitleFocus(
      navigation,
      () => id,
      () => ({ selectAll }),
      () => isReady.value,
    ),
  )
  await flushPromises()
  expect([selectAll.mock.calls.length, navigation.titleFocus]).toEqual([0, id])
  isReady.value = true
  await vi.advanceTimersByTimeAsync(0)
  expect([selectAll.mock.calls.length, navigation.titleFocus]).toEqual([1, undefined])
  scope.stop()
})
