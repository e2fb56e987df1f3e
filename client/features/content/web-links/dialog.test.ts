import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { isTypedAddress } from './address.ts'
import WebLinkDialog from './WebLinkDialog.vue'

test.each([
  [' https://zarvo.example/a ', true],
  ['zarvo.example', true],
  ['zarvo.example/design/…', true],
  ['www.zarvo.example:8080/a?b#c', true],
  ['localhost:3000', false],
  ['ftp://zarvo.example', false],
  ['https://ada:secret@zarvo.example', false],
  ['zarvo.example and more', false],
  ['', false],
])('“%s” can be saved: %s', (typed, isAddress) => {
  expect(isTypedAddress(typed)).toBe(isAddress)
})

test('a new link needs an address, and goes out as it was typed', async () => {
  const view = mount(WebLinkDialog, { attachTo: document.body })
  const submit = () => view.find('form').trigger('submit')
  await view.find('input').setValue('garden')
  await submit()
  expect([view.find('[role=alert]').text(), view.emitted('add')]).toEqual([
    'Enter an http or https address.',
    undefined,
  ])
  await view.find('input').setValue(' zarvo.example ')
  await submit()
  expect([view.emitted('add'), view.emitted('close')]).toEqual([
    [['zarvo.example', undefined]],
    [[]],
  ])
})

test('a page is saved into a Desk, or one of its folders as long as that is there', async () => {
  const { navigation, store } = openWindow(contentServiceInMemory().bridge, journalInMemory())
  await navigation.initialize()
  await navigation.createWork('Garden')
  const folder = navigation.createUntitled('folder')!
  await flushPromises()
  const save = { url: 'https://zarvo.example/' }
  const view = mount(WebLinkDialog, { attachTo: document.body, props: { navigation, save } })
  await flushPromises()
  const [desk, place] = view.findAllComponents({ name: 'EditorSelect' })
  const options = place!.props('options') as { value: string; label: string }[]
  expect([desk!.text(), options.map(({ label }) => label)]).toEqual([
    'Garden',
    ['Garden (top level)', 'Untitled'],
  ])
  await place!.vm.$emit('update:modelValue', folder)
  void navigation.deleteResource(store.resource(folder)!)
  await flushPromises()
  await view.find('form').trigger('submit')
  expect(view.emitted('add')).toEqual([[save.url, store.work?.id]])
})
