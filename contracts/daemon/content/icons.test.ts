/*
 * Covers the two forms an icon name may take and the command that sets or removes an icon, with
 * the sentence for each refusal.
 */
import { expect, it } from 'vitest'
import { isPickedIcon, parseIconCommand } from './icons.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'

it('takes icon names and single emoji', () => {
  // Forty letters are the longest name. The joined emoji are several code points each but one
  // sequence to the `v` flag pattern, so they count as one.
  const picked = ['leaf', '7', 'a'.repeat(40), '🌱', '👩🏽‍🌾', '🇧🇷', '7️⃣', '👨‍👩‍👧']
  // `leaf\n` is refused because `$` without the `m` flag matches only at the very end of the text.
  const others = ['', 'a'.repeat(41), 'Leaf', 'a_b', '🌱🌱', 'é', 'leaf\n', 7]
  expect(picked.filter(isPickedIcon)).toEqual(picked)
  expect(others.filter(isPickedIcon)).toEqual([])
})

it('sets and removes icons', () => {
  const icon = { name: '🌱', color: 'green' }
  expect(parseIconCommand({ type: 'set-icon', id, icon })).toEqual({ type: 'set-icon', id, icon })
  expect(parseIconCommand({ type: 'set-icon', id, icon: null }).icon).toBeNull()
})

// The fields are spread over a valid type and id, so the first case fails only because `icon` is a
// required key; null would remove the icon instead.
it.each<[object, string]>([
  [{}, 'Unsupported icon command.'],
  [{ icon: { name: 'leaf', size: 2 } }, 'An icon is a name and an optional color.'],
  [{ icon: { name: 'Leaf' } }, 'Choose an icon: a Tabler icon name or one emoji.'],
  [{ icon: { name: 'leaf', color: 'lime' } }, 'Choose an icon color.'],
])('refuses %j', (fields, sentence) => {
  expect(() => parseIconCommand({ type: 'set-icon', id, ...fields })).toThrow(new Error(sentence))
})
