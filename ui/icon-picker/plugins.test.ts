/*
 * Checks that the composition plugin keeps `v-model` text current during a composition, and that
 * two applications on one document share its listener.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref, vModelText, withDirectives } from 'vue'
import { compositionPlugin } from './plugins.ts'

it('bound text follows every keystroke of a composition, by one listener for each document', async () => {
  const listen = vi.spyOn(document, 'addEventListener')
  const text = ref('')
  const Field = defineComponent(
    () => () =>
      withDirectives(
        h('input', { 'onUpdate:modelValue': (value: string) => (text.value = value) }),
        [[vModelText, text.value]],
      ),
  )
  const global = { plugins: [compositionPlugin] }
  // The field must be in the document: the framework marks it on `compositionstart`, and the
  // plugin's listener clears the mark once the event has bubbled up.
  const field = mount(Field, { global, attachTo: document.body }).get('input')
  mount(Field, { global })
  expect(listen.mock.calls.filter(([type]) => type === 'compositionstart')).toHaveLength(1)

  await field.trigger('compositionstart')
  field.element.value = 'に'
  await field.trigger('input')
  expect(text.value).toBe('に')
})
