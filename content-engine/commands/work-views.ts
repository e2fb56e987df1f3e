/** Saved views that stand among a Desk's notes and files. */

import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import { validateWorkView, type WorkViewCommand } from '@zarvo/contracts/daemon/content/work-views'
import type { CommandHandlers } from '../apply/transaction.ts'
import { checked } from '../refusal.ts'
import { placeIn } from './places.ts'

export const workViewCommands: CommandHandlers<WorkViewCommand['type']> = {
  'create-work-view'(transaction, { id, parentId, title, titleMentions, source, view }) {
    transaction.create<'work-view'>({
      id,
      kind: 'work-view',
      ...placeIn(transaction, parentId, 'work-view'),
      ...storedTitle(title, titleMentions),
      source,
      ...checked(() => validateWorkView(source, view)),
    })
  },

  // Checked here once more, since only the store knows what the view lists.
  'set-work-view'(transaction, { id, view }) {
    const item = transaction.edit(id, 'work-view')
    Object.assign(
      item,
      checked(() => validateWorkView(item.source, view)),
    )
  },
}
