/** What can be done with items of many kinds: naming, moving, deleting and their icons. */

import {
  type ContentKind,
  type ContentResource,
  isCatalogueResource,
  type RecordResource,
} from '@zarvo/content-domain/resources'
import { ICON_KINDS } from '@zarvo/contracts/daemon/content/icons'
import { isBase } from '@zarvo/contracts/daemon/content/ruzavures'
import { retitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, invalid } from '../refusal.ts'
import { isPluginRecord } from '../store/items.ts'
import { containerFor, isInBase, putInto, putUnder, removeWhole } from './places.ts'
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
    if (!NAMED.has(item.kind) && !isPluginRecord(item)) throw invalid('This can’t be renamed.')
    if (isInbox(transaction, id)) throw invalid('General keeps its name.')
    if (item.kind === 'calendar-event') {
      requireProvider(transaction, copiesOf(transaction, item), ['title'])
    }
    retitle(item, title.replace(/[\r\n]+/g, ' '), titleMentions)
    if (item.kind === 'web-link') item.named = true
    if (isPluginRecord(item)) nameInFields(transaction, item)
  },

  'set-icon'(transaction, { id, icon }) {
    const item = transaction.edit(id, ...ICON_KINDS)
    if (icon) item.icon = icon
    else delete item.icon
  },

  move(transaction, { id, destination, share, keepPolicy }) {
    if (destination.storeId !== transaction.file.storeId) {
      throw boundary('Items can’t be moved to other content like this. Copy them instead.')
    }
    const item = transaction.edit(id)
    const container = destinationFor(transaction, item, destination.resourceId)
    if (transaction.isWithin(container.id, id))
      throw invalid('A folder can’t be moved into itself.')
    const wasRecord = isInBase(transaction, item)
    const former = item.parentId === null ? undefined : transaction.find(item.parentId)
    putInto(transaction, item, container)
    if (item.kind === 'page' && wasRecord && !isInBase(transaction, item)) {
      delete item.ruzavures
      delete item.fields
    }

    const staysAmong = former?.policyId === container.policyId
    if (share || keepPolicy) transaction.require(item, 'manager')
    else if (!staysAmong) throw boundary('Other people see what is there. Choose who sees this.')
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

/** A plugin's record has its title in one of its fields as well. */
function nameInFields({ file }: Transaction, item: RecordResource): void {
  const { recordTypes } = file.services.declarations()
  const type = recordTypes.find(({ kind }) => kind === item.kind)
  if (type) item.fields[type.titleField] = item.title
}

/** A plugin's record lies in its Desk or under another record of its kind; the rest in containers. */
function destinationFor(
  transaction: Transaction,
  item: ContentResource,
  id: string,
): ContentResource {
  if (!isPluginRecord(item)) {
    const stays = !isCatalogueResource(item) || item.kind === 'ruzavure' || item.kind === 'view'
    if (stays) throw invalid('This can’t be moved.')
    return containerFor(transaction, id, item.kind)
  }
  const parent = transaction.item(id)
  transaction.require(parent, 'editor')
  if (parent.kind !== item.kind && (parent.kind !== 'work' || isBase(parent))) {
    throw invalid('A record’s parent is its Desk or another record of its type.')
  }
  return parent
}
