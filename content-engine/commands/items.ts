/** What can be done with items of many kinds: naming, moving, deleting and their icons. */

import {
  type ContentKind,
  type ContentResource,
  isCatalogueResource,
} from '@zarvo/content-domain/resources'
import { ICON_KINDS } from '@zarvo/contracts/daemon/content/icons'
import { retitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, invalid } from '../refusal.ts'
import { isPluginRecord } from '../store/items.ts'
import { containerFor, isInBase, putInto, putUnder, removeWhole } from './places.ts'
import { nameInFields, recordParent } from './plugin-records.ts'
import { copiesOf, requireProvider } from './provider-copies.ts'
import { isInbox, trashWork } from './works.ts'

/** Ruzavures and the views of a base are named by what defines them. */
const NAMED: ReadonlySet<ContentKind> = new Set([
  'work',
  'folder',
  'page',
  'file',
  'canvas',
  'web-link',
  'work-view',
  'task',
  'calendar-event',
])

export const itemCommands: CommandHandlers<'rename' | 'set-icon' | 'move' | 'delete'> = {
  rename(transaction, { id, title, titleMentions }) {
    const item = transaction.edit(id)
    // The kinds of plugin records come from declarations and can't be listed in `NAMED`, hence the
    // second test.
    if (!NAMED.has(item.kind) && !isPluginRecord(item)) throw invalid('This can’t be renamed.')
    if (isInbox(transaction, id)) throw invalid('General keeps its name.')
    if (item.kind === 'calendar-event') {
      // An occurrence without copies of its own is judged by those of its series, so a view-only
      // calendar also keeps the titles of single occurrences.
      requireProvider(transaction, copiesOf(transaction, item), ['title'])
    }
    // A run of line breaks becomes one space: “Plan\r\n\nB” is stored as “Plan B”.
    retitle(item, title.replace(/[\r\n]+/g, ' '), titleMentions)
    if (item.kind === 'web-link') item.named = true
    // Has to follow `retitle`, because it copies the record's new title into its fields.
    if (isPluginRecord(item)) nameInFields(transaction, item)
  },

  'set-icon'(transaction, { id, icon }) {
    const item = transaction.edit(id, ...ICON_KINDS)
    if (icon) item.icon = icon
    else delete item.icon
  },

  move(transaction, { id, destination, share, keepPolicy }) {
    if (destination.storeId !== transaction.file.storeId) {
      throw boundary(
        'Items can’t be moved to other content like this. Copy them instead.',
        'other-store',
      )
    }
    const item = transaction.edit(id)
    const container = destinationFor(transaction, item, destination.resourceId)
    // Without this, an item could end up below itself, and its chain of parents would never reach
    // a Desk.
    if (transaction.isWithin(container.id, id))
      throw invalid('A folder can’t be moved into itself.', 'cycle')
    // This and `former` are read before `putInto`, which overwrites the `workId` and the parent
    // that they depend on.
    const wasRecord = isInBase(transaction, item)
    const former = item.parentId === null ? undefined : transaction.find(item.parentId)
    putInto(transaction, item, container)
    // A page that leaves bases altogether drops its Ruzavures and fields, which `checkRecords`
    // would refuse outside a base. One that goes from base to base keeps them, to be judged
    // against the new base at the end of the operation.
    if (item.kind === 'page' && wasRecord && !isInBase(transaction, item)) {
      delete item.ruzavures
      delete item.fields
    }

    // Compares the two containers, not the item. A note with a policy of its own that moves
    // between two folders under the same policy needs no choice and keeps what it has. An item
    // without a parent has no former container, so it does need one.
    const staysAmong = former?.policyId === container.policyId
    if (share || keepPolicy) transaction.require(item, 'manager')
    else if (!staysAmong) {
      throw boundary('Other people see what is there. Choose who sees this.', 'policy-mismatch')
    }
    // Sharing takes on the container's policy and follows it from then on. Keeping passes the
    // policy that the item already has, so `putUnder` only marks it as the item's own. If both are
    // asked for, sharing wins.
    if (share && !staysAmong) putUnder(transaction, item, container.policyId, 'parent')
    else if (keepPolicy && !staysAmong) putUnder(transaction, item, item.policyId, 'own')
  },

  delete(transaction, { id }) {
    const item = transaction.edit(id)
    if (item.kind === 'work') {
      trashWork(transaction, item)
      return
    }
    if (!isCatalogueResource(item) && !isPluginRecord(item)) throw invalid('This can’t be deleted.')
    removeWhole(transaction, item)
  },
}

/** A plugin's records have places of their own; the rest lies in containers. */
function destinationFor(
  transaction: Transaction,
  item: ContentResource,
  id: string,
): ContentResource {
  // Decided first, because `containerFor` takes only Desks and folders, while a plugin's record
  // may also lie under another record.
  if (isPluginRecord(item)) return recordParent(transaction, item.kind, id)
  // `containerFor` would let a Ruzavure or a view into another base, so they are held back here.
  const stays = !isCatalogueResource(item) || item.kind === 'ruzavure' || item.kind === 'view'
  if (stays) throw invalid('This can’t be moved.')
  return containerFor(transaction, id, item.kind)
}
