/*
 * Mounts the avatar without a browser and walks it through its fallbacks: picture, initial,
 * question mark.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { EditorAvatar } from './index.ts'

test('a picture that fails gives way to the initial, until there is another', async () => {
  const avatar = mount(EditorAvatar, { props: { name: '  ana ', src: 'a.png' } })
  // The failure is triggered by hand, so the test needs no real picture.
  await avatar.find('img').trigger('error')
  expect(avatar.text()).toBe('A')
  await avatar.setProps({ src: 'b.png' })
  expect(avatar.find('img').attributes('src')).toBe('b.png')
  // A name of nothing but spaces has no initial to show.
  await avatar.setProps({ name: ' ', src: undefined })
  expect(avatar.text()).toBe('?')
})
