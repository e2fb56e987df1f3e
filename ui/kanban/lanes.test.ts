/*
 * Takes one shared board of three lanes through a move: groupCards sorts the cards, beginMove
 * picks up card b, and shownCards gives what each lane would show if b were let go. The second
 * test needs no grouped lanes and checks the menu entries that kanbanMoveItems builds from the
 * columns alone.
 */
import { expect, test } from 'vitest'
import { beginMove, groupCards, shownCards } from './lanes.ts'
import { kanbanMoveItems, type KanbanCard, type KanbanColumn } from './records.ts'

const columns: KanbanColumn[] = [
  { id: 'todo', label: 'To do', icon: 'circle' },
  { id: 'doing', label: 'Doing' },
  { id: 'done', label: 'Done' },
]
const card = (id: string, column: string): KanbanCard => ({ id, column, title: id })
const lanes = groupCards(columns, [
  card('a', 'todo'),
  card('b', 'todo'),
  card('c', 'doing'),
  card('lost', 'nowhere'),
])

test.each([
  { to: 'todo', index: 0, todo: 'a b', doing: 'c', why: 'its own lane keeps its order' },
  { to: 'doing', index: 0, todo: 'a', doing: 'b c', why: 'another lane takes it' },
  { to: 'doing', index: 9, todo: 'a', doing: 'c b', why: 'a lane has no further places' },
  { to: 'done', index: 0, todo: 'a b', doing: 'c', why: 'a refusing lane sends it back' },
])('$why', ({ to, index, todo, doing }) => {
  const begun = beginMove(lanes, lanes.cardById.get('b')!, 'pointer', (_, { id }) => id !== 'done')
  const shown = shownCards(lanes, { ...begun, to, index })
  const ids = (lane: string) =>
    shown
      .get(lane)
      ?.map(({ id }) => id)
      .join(' ')
  expect([ids('todo'), ids('doing'), ids('done')]).toEqual([todo, doing, ''])
})

test('a menu offers every lane but the card’s own and those that refuse it', () => {
  const items = kanbanMoveItems(columns, card('c', 'doing'), 'Move to', ({ id }) => id !== 'done')
  expect(items).toEqual([
    { id: 'move:todo', label: 'To do', group: 'Move to', icon: 'circle' },
    { id: 'move:doing', label: 'Doing', group: 'Move to', checked: true, disabled: true },
    { id: 'move:done', label: 'Done', group: 'Move to', disabled: true },
  ])
})
