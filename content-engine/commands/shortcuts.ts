/** Shortcuts, and overlays: shortcuts that only their owner sees, in somebody else's Desk. */

import { isOneOf } from '@zarvo/basics/values'
import {
  type ContentReference,
  SHORTCUT_TARGET_KINDS,
} from '@zarvo/contracts/daemon/content/identity'
import { isBase } from '@zarvo/contracts/daemon/content/ruzavures'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import { isInBase, placeIn } from './places.ts'
import { isInbox } from './works.ts'

export const shortcutCommands: CommandHandlers<'create-shortcut'> = {
  'create-shortcut'(transaction, { id, parentId, target, place }) {
    if (place && !isInbox(transaction, parentId)) {
      throw invalid('Only General keeps shortcuts that show elsewhere.')
    }
    transaction.create<'shortcut'>({
      id,
      kind: 'shortcut',
      ...placeIn(transaction, parentId, 'shortcut'),
      title: '',
      target: originalOf(transaction, target),
      ...(place && { place }),
    })
  },
}

/** What a shortcut to this target stands for. Targets in other stores are checked when shown. */
function originalOf(transaction: Transaction, target: ContentReference): ContentReference {
  if (target.storeId !== transaction.file.storeId) return target
  const item = transaction.item(target.resourceId)
  if (item.kind === 'shortcut') return item.target
  const isTarget = isOneOf(SHORTCUT_TARGET_KINDS, item.kind) && !isBase(item)
  if (!isTarget || isInBase(transaction, item)) throw invalid('This can’t have a shortcut.')
  return target
}
