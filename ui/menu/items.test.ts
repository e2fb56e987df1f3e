import { expect, test } from 'vitest'
import { groupItems, type EditorMenuItem } from './items.ts'

test('a heading is shown again after a separator', () => {
  const items: EditorMenuItem[] = [
    { id: 'a', label: 'A', group: 'Views' },
    { id: 'b', label: 'B', group: 'Views' },
    { id: 'line', type: 'separator' },
    { id: 'c', label: 'C' },
    { id: 'd', label: 'D', group: 'Views' },
  ]
  expect(groupItems(items).map(({ heading, items: run }) => [heading, run.length])).toEqual([
    ['Views', 2],
    [undefined, 2],
    ['Views', 1],
  ])
})
