/*
 * Mounts a control under a changing language and checks that a message from outside is translated
 * only when shown, while the message itself stays English.
 */
import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { FormError } from '../controls/index.ts'
import { localePlugin } from './index.ts'

test('what comes from outside shows in the language of the interface', async () => {
  const locale = ref('en-US')
  const message = 'This item was deleted.'
  const error = mount(FormError, {
    props: { message },
    global: { plugins: [localePlugin(locale)] },
  })
  locale.value = 'pt-BR'
  // The Portuguese list is imported on the first change to that language, so the text follows
  // later; an unknown message comes through unchanged.
  await vi.waitFor(() => expect(error.text()).toBe('Este item foi excluído.'))
  await error.setProps({ message: 'EACCES: permission denied' })
  expect(error.text()).toBe('EACCES: permission denied')
  await error.setProps({ message })
  locale.value = 'en-US'
  await vi.waitFor(() => expect(error.text()).toBe(message))
})
