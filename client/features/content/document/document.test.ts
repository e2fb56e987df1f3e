/*
 * Drives the document and title composables against an in-memory service, with fake timers in
 * place of the pauses that lead to saves. Every test gets a fresh note from openNote, acts through
 * its helpers, moves the clock on where a save or load has to happen, and compares what the
 * composables, the navigation and the resource then say. The composables run in an effect scope,
 * which a test stops at its end so that watchers and timers do not outlive it.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { PageResource } from '@zarvo/content-domain/resources'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { flushPromises } from '@vue/test-utils'
import { effectScope, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { useContentDocument } from './use-content-document.ts'
import { useInlineTitle, useTitleFocus } from './use-inline-title.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const editorState = (text: string) => contentDocument(text).editorState

/** A note with what its page does for it. */
async function openNote() {
  const service = contentServiceInMemory()
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  // Advancing by zero runs what is already due and lets promises settle, without using up any of
  // the 650 ms pause before a draft is saved.
  const settle = () => vi.advanceTimersByTimeAsync(0)
  await navigation.initialize()
  await navigation.createWork('Garden')
  const id = navigation.createUntitled('page')!
  await settle()
  const resource = () => store.resource(id) as PageResource
  const scope = effectScope()
  const [document, title] = scope.run(() => [
    useContentDocument(navigation, resource),
    useInlineTitle(navigation, resource),
  ])!
  const write = (text: string) => document.edit({ body: '', bodyEditorState: editorState(text) })
  /** Leaves a whole draft, as the application did before documents were shared. */
  const draft = (text: string) => {
    // The draft is tied to the revision of this moment, so a later save from elsewhere leaves it
    // behind and makes it conflicted.
    const { revision } = resource()
    navigation.edit(resource(), { kind: 'page', revision, document: contentDocument(text) })
  }
  const saved = () => resource().document.editorState
  return {
    service,
    navigation,
    store,
    id,
    resource,
    document,
    title,
    write,
    draft,
    saved,
    settle,
    scope,
  }
}

test('a note is written together with others, and no draft comes of it', async () => {
  const { navigation, document, write, resource, settle, scope } = await openNote()
  await settle()
  const [before] = [document.source.value]
  // Two bytes or fewer count as an empty update, so a longer one shows that the note's content
  // came with the load.
  expect(document.collaboration.value?.initial.length).toBeGreaterThan(2)
  write('Peas')
  expect([navigation.drafts.size, document.source.value]).toEqual([0, editorState('Peas')])
  expect(before).toBe(resource().document.editorState)
  // A long note is not written out with every letter.
  const letter = {
    body: '',
    // Throws if edit reads the text instead of only keeping the reported object.
    get bodyEditorState(): string {
      throw new Error('Nobody reads it.')
    },
  }
  document.edit(letter)
  // Since the first report the navigation holds a reader for this text, so a readable report takes
  // the place of the throwing one.
  write('Peas')
  scope.stop()
})

test('a draft is saved once the person pauses, and not within a composition', async () => {
  const { navigation, document, write, draft, saved, scope } = await openNote()
  draft('Peas')
  expect(document.collaboration.value).toBeUndefined()
  // 600 ms falls short of the 650 ms pause, so the first draft still waits. The composition then
  // clears its timer, and 2000 ms more bring no save.
  await vi.advanceTimersByTimeAsync(600)
  write('Peas and')
  document.composing.value = true
  await vi.advanceTimersByTimeAsync(2000)
  expect(saved()).not.toContain('Peas')
  document.composing.value = false
  // The end of the composition starts a new pause of 650 ms, which 1000 ms cover. With the draft
  // gone, the shared document opens.
  await vi.advanceTimersByTimeAsync(1000)
  expect(saved()).toContain('Peas and')
  expect([navigation.drafts.size, document.status.value]).toEqual([0, 'Saved on this device'])
  expect(document.collaboration.value).toBeDefined()
  scope.stop()
})

test('what others saved meanwhile is not written over before the person has seen it', async () => {
  const { service, navigation, id, resource, document, draft, saved, scope } = await openNote()
  draft('Mine')
  const command = { type: 'set-page' as const, id, document: contentDocument('Theirs') }
  await navigation.follow(service.saveElsewhere([command]))
  // Far longer than the pause: the draft's revision no longer matches the item's, and a conflicted
  // draft gets no timer.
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
  // The preview turns the line break into a space, while the stored title stays as it was.
  expect([navigation.resourceTitle(id), resource().title]).toEqual(['Sweet peas', 'Untitled'])
  title.cancel()
  expect([navigation.resourceTitle(id), await title.commit()]).toEqual(['Untitled', undefined])
  // A blank title is treated as a cancel when committed, so no rename is sent.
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
  // While the field is not ready the request stays in place, so it can still be answered later.
  expect([selectAll.mock.calls.length, navigation.titleFocus]).toEqual([0, id])
  isReady.value = true
  await vi.advanceTimersByTimeAsync(0)
  expect([selectAll.mock.calls.length, navigation.titleFocus]).toEqual([1, undefined])
  scope.stop()
})
