import { expect, test } from 'vitest'
import { agentPreferences, changeAgentPreferences } from './agent-preferences.ts'

const models = (count: number) => Array.from({ length: count }, (_, number) => `model-${number}`)

test('what was kept is read as far as it can be', () => {
  expect(agentPreferences({ backend: 'a'.repeat(257), favorites: ['b', '', 'b', 7, 'c'] })).toEqual(
    {
      backend: '',
      favorites: ['b', 'c'],
      recent: [],
    },
  )
  expect(agentPreferences({ recent: models(7) }).recent).toEqual(models(5))
})

test('favorites and recent models keep their order and their limits', () => {
  const now = agentPreferences({ favorites: models(64), recent: models(5) })
  const change = (given: unknown) => changeAgentPreferences(now, given)
  expect(change({ favorite: 'model-0', on: true }).favorites.at(-1)).toBe('model-0')
  expect(() => change({ favorite: 'new', on: true })).toThrow('Up to 64 favorite models.')
  expect(change({ favorite: 'model-0', on: false }).favorites).toHaveLength(63)
  expect(change({ recent: 'model-2' }).recent.slice(0, 3)).toEqual([
    'model-2',
    'model-0',
    'model-1',
  ])
  expect(change({ recent: 'new' }).recent).toEqual(['new', ...models(4)])
  for (const wrong of [{ backend: 'a', recent: 'b' }, { favorite: 'a' }, null, {}]) {
    expect(() => change(wrong)).toThrow('Invalid agent preference.')
  }
})
