/*
 * Mounts the document composer and checks what it reports for the content it is given. Content
 * goes in through `modelValue`, edits go straight to the Lexical editor behind the element, and
 * the emitted updates and errors tell what came of them. Most cases turn on when the composer must
 * stay silent.
 */
import { mount } from '@vue/test-utils'
import { $getRoot } from 'lexical'
import { expect, onTestFinished, test } from 'vitest'
import { nextTick } from 'vue'
import type { ComposerContent } from './content.ts'
import DocumentComposer from './DocumentComposer.vue'
import { openDocument } from './testing.ts'

const ITEM = 'zarvo:00000000-0000-4000-8000-000000000001'

/**
 * Gives the Markdown together with the editor state that belongs to it. The spread reads both at
 * once into a plain object.
 */
const contentOf = (markdown: string): ComposerContent => ({
  ...openDocument(markdown).getContent(),
})

async function open(modelValue: ComposerContent, props = {}) {
  const composer = mount(DocumentComposer, {
    props: { modelValue, ...props },
    attachTo: document.body,
  })
  onTestFinished(() => composer.unmount())
  await nextTick()
  // The last content reported, or undefined while nothing was.
  const latest = () => composer.emitted<[ComposerContent]>('update:modelValue')?.at(-1)?.[0]
  const text = composer.get<
    HTMLElement & { __lexicalEditor: ReturnType<typeof openDocument>['editor'] }
  >('.zarvo-document')
  // Lexical keeps its editor on the root element, which lets a test change the document without
  // keys.
  const editor = text.element.__lexicalEditor
  return { composer, text, editor, body: () => latest()?.body }
}

test('a document that cannot be read is never replaced, until one comes that can', async () => {
  const { composer, text, editor } = await open({ body: 'An older form' })
  expect(composer.emitted('error')).toEqual([
    [
      'This document uses an unsupported format. Its original content is retained; it has not been replaced with an empty document.',
    ],
  ])
  expect(text.attributes('contenteditable')).toBe('false')
  // An update from code gets past `contenteditable="false"`, so this checks that even a changed
  // editor reports nothing that would overwrite the unread original.
  editor.update(() => $getRoot().selectEnd().insertText('x'), { discrete: true })
  composer.vm.addMention({ href: ITEM, label: 'Plan' })
  expect(composer.emitted('update:modelValue')).toBeUndefined()

  // State that is cut off is an error of its own, not an empty document.
  await composer.setProps({ modelValue: { body: '', bodyEditorState: '{"root":' } })
  expect(composer.emitted('error')).toHaveLength(2)
  const newer = contentOf('A newer form')
  await composer.setProps({ modelValue: newer })
  expect(text.attributes('contenteditable')).toBe('true')
  // Unreadable content after a readable one empties the view, so that the former document does not
  // pass for this one. The same readable content must then load again.
  await composer.setProps({ modelValue: { body: 'An older form' } })
  expect(text.text()).toBe('')
  await composer.setProps({ modelValue: newer })
  expect(text.text()).toBe('A newer form')
})

test('what the composer reported comes back without being loaded again', async () => {
  const { composer, text, editor } = await open(contentOf('one'))
  editor.update(() => $getRoot().selectEnd().insertText('!'), { discrete: true })
  const paragraph = text.get('p').element
  const [content] = composer.emitted<[ComposerContent]>('update:modelValue')?.at(-1) ?? []
  // The copy is a new object with the same content, as a parent may hand it back, so identity
  // alone cannot tell that it is known.
  await composer.setProps({ modelValue: { ...content } as ComposerContent })
  // Loading would build new nodes; the same element means that the document, and the caret in it,
  // was left alone.
  expect(text.get('p').element).toBe(paragraph)
  await composer.setProps({ modelValue: contentOf('two') })
  expect(text.text()).toBe('two')
  // The one update is the typed `!`. Loading `two` reports nothing.
  expect(composer.emitted('update:modelValue')).toHaveLength(1)
})

test('speech replaces what was understood before, and ends as plain text', async () => {
  const { composer, text, editor, body } = await open(contentOf('Say'))
  editor.update(() => void $getRoot().selectEnd(), { discrete: true })
  const speech = composer.vm.dictate()
  // The blanks around the words are dropped, and one is put before them because `Say` ends without
  // any.
  speech.update(' hello wold ')
  expect(body()).toBe('Say hello wold')
  expect(text.findAll('[style*="--zarvo-dictating"]')).toHaveLength(1)
  speech.update('hello world')
  speech.end()
  await nextTick()
  expect(body()).toBe('Say hello world')
  expect(text.findAll('[style*="--zarvo-dictating"]')).toHaveLength(0)
})

test('an unresolved mention is pointed at what was made for it, wherever it is by then', async () => {
  const { composer, body } = await open(contentOf('[[Plan]] and [[ plan ]] and [[Other]]'))
  const reference = { href: ITEM, label: 'Plan', kind: 'page' }
  // The key names nothing in the document, so the mentions are found by their label; case and
  // outer blanks do not count, and both `[[Plan]]` and `[[ plan ]]` change.
  expect(composer.vm.resolveMention('gone', reference)).toBe(true)
  expect(body()).toBe(`[Plan](${ITEM}) and [Plan](${ITEM}) and [[Other]]`)
  // Nothing unresolved with that label is left, which the result tells.
  expect(composer.vm.resolveMention('gone', reference)).toBe(false)
  composer.vm.removeMention(ITEM)
  expect(body()).toBe(' and  and [[Other]]')
})
