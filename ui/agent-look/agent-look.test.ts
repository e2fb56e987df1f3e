/*
 * Tests how stored looks are completed, how new ones are drawn by lot, and how a look becomes an
 * SVG image.
 */
import { expect, test } from 'vitest'
import {
  agentAvatarSvg,
  agentEyeColor,
  agentLookImage,
  normalizeAgentLook,
  randomAgentLook,
} from './index.ts'

// `ghost` is turned into `squish` and the rest of its look is kept. `constructor` is a name that
// plain objects inherit, so it must not pass for a known shape.
test.each([
  [undefined, ['purple', 'bramblet', 'soft']],
  [{ shape: 'ghost', color: 'red', finish: 'plush' }, ['red', 'squish', 'plush']],
  [{ shape: 'constructor', color: 'black', finish: 'matte' }, ['purple', 'bramblet', 'soft']],
])('%j is completed', (stored, [color, shape, finish]) => {
  expect(normalizeAgentLook(stored)).toEqual({ color, shape, finish })
})

test('a new look reaches both ends of the tables', () => {
  // 0 picks the first entries and 0.999 the last; the finish stays soft either way.
  expect(randomAgentLook(() => 0)).toEqual({ color: 'red', shape: 'bramblet', finish: 'soft' })
  expect(randomAgentLook(() => 0.999)).toEqual({ color: 'gray', shape: 'squish', finish: 'soft' })
})

test('an avatar is drawn once and says what stands for it', () => {
  const look = { color: 'teal', shape: 'pebble', finish: 'plush' } as const
  const { image, name, style } = agentLookImage(look, 'happy')
  // A copy finds the same image, since the cache goes by values and not by object.
  expect(agentLookImage({ ...look }, 'happy').image.src).toBe(image.src)
  expect(agentLookImage(look).image.src).not.toBe(image.src)
  expect([name, style.color]).toEqual(['agent-pebble', 'var(--ed-content-teal)'])
})

test('only plush avatars have fur, and yellow ones have dark eyes', () => {
  expect(agentAvatarSvg({ finish: 'plush' })).toMatch(/id="p".*opacity="0.22"/)
  expect(agentAvatarSvg({ finish: 'soft' })).not.toContain('id="p"')
  expect([agentEyeColor('yellow'), agentEyeColor('blue')]).toEqual(['#1a1a1a', '#fff'])
})
