/** What a random walk chooses its steps and their items by. */

import type { Database } from '@zarvo/sqlite/database'
import { chanceFrom } from './chance.ts'
import type { Chance } from './walk-steps.ts'

export interface WalkedItem {
  id: string
  kind: string
  isLive: 0 | 1
}

export function chanceOver(
  seed: number,
  itemsNow: () => WalkedItem[],
  home: Chance['home'] = {},
): Chance {
  const { below, pick, newId } = chanceFrom(seed)
  // No kinds at all lets every kind through. When no item fits, a new id stands in, so a step
  // still gets an id to name and its command then points at nothing.
  const idOf = (kinds: string[], isMeant: (item: WalkedItem) => boolean) =>
    pick(
      itemsNow().filter(
        (item) => isMeant(item) && (kinds.length === 0 || kinds.includes(item.kind)),
      ),
    )?.id ?? newId()
  return {
    home,
    below,
    pick,
    newId,
    anyId: (...kinds) => idOf(kinds, () => true),
    liveId: (...kinds) => idOf(kinds, ({ isLive }) => isLive === 1),
    words: () =>
      Array.from({ length: 1 + below(5) }, () =>
        pick(['plan', 'garden', 'café', 'no', 'Ana']),
      ).join(' '),
  }
}

export function walkedItems(database: Database): WalkedItem[] {
  // An item is live only while neither it nor its Desk is deleted. The left join keeps items
  // without a Desk row, whose desk.deletedAt is then null. The order by position gives a seeded
  // pick a fixed list.
  return database.all<WalkedItem>(
    `SELECT items.id, items.kind, items.deletedAt IS NULL AND desk.deletedAt IS NULL AS isLive
      FROM items LEFT JOIN items AS desk ON desk.id = items.workId ORDER BY items.position`,
  )
}
