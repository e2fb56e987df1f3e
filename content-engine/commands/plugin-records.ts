/** Records of the types that plugins declare. They outlive their plugin, and then stay as they are. */

import type { JsonObject } from '@zarvo/basics/json'
import { cutText } from '@zarvo/basics/text'
import type { ContentResource, RecordResource } from '@zarvo/content-domain/resources'
import type { RecordKind } from '@zarvo/contracts/daemon/content/identity'
import { isBase } from '@zarvo/contracts/daemon/content/ruzavures'
import { retitle } from '@zarvo/contracts/daemon/content/title-mentions'
import { parseSchema } from '@zarvo/contracts/daemon/extensions'
import { checkSchemaValue } from '@zarvo/contracts/daemon/schema-values'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { checked, invalid } from '../refusal.ts'
import { isPluginRecord } from '../store/items.ts'
import type { DeclaredRecordType } from '../surface.ts'
import { placeUnder } from './places.ts'

export const pluginRecordCommands: CommandHandlers<'create-record' | 'update-record'> = {
  'create-record'(transaction, { id, parentId, kind, fields }) {
    const place = placeUnder(recordParent(transaction, kind, parentId))
    // Answers the title and is also the only check of the fields here, so it has to come before
    // anything is created.
    const title = titleIn(declaredType(transaction, kind), fields)
    transaction.create<RecordKind>({ id, kind, ...place, title, fields })
  },

  'update-record'(transaction, { id, fields }) {
    const record = transaction.edit(id)
    if (!isPluginRecord(record)) throw invalid('This can’t be done with an item of this kind.')
    // A change of fields needs the declared type, unlike a rename, which does without it.
    const type = declaredType(transaction, record.kind)
    // Fields that the command doesn't name stay. The whole result is checked, not just the change,
    // and a nested object is replaced and not merged.
    const merged = { ...record.fields, ...fields }
    retitle(record, titleIn(type, merged))
    record.fields = merged
  },
}

/** A record lies in its Desk or under another record of its type. */
export function recordParent(
  transaction: Transaction,
  kind: RecordKind,
  id: string,
): ContentResource {
  const parent = transaction.item(id)
  transaction.require(parent, 'editor')
  // Another record passes only with exactly the same kind, and a Desk only if it isn't a base.
  if (parent.kind !== kind && (parent.kind !== 'work' || isBase(parent))) {
    throw invalid('A record’s parent is its Desk or another record of its type.')
  }
  return parent
}

/** Puts a record's new title into the field that it comes from. */
export function nameInFields(transaction: Transaction, record: RecordResource): void {
  const type = typeOf(transaction, record.kind)
  // With the plugin gone, the rename stands on the item alone and the fields keep the former
  // title.
  if (!type) return
  const fields = { ...record.fields, [type.titleField]: record.title }
  // Called for its check alone. A title that the schema doesn't allow, such as one over its
  // `maxLength`, refuses the rename before the fields are replaced.
  titleIn(type, fields)
  record.fields = fields
}

function typeOf({ declarations }: Transaction, kind: RecordKind): DeclaredRecordType | undefined {
  return declarations.recordTypes.find((type) => type.kind === kind)
}

function declaredType(transaction: Transaction, kind: RecordKind): DeclaredRecordType {
  const type = typeOf(transaction, kind)
  if (!type) throw invalid('The plugin that this record belongs to isn’t installed.')
  return type
}

/**
 * Limits the item's title and not the field. A type may allow 300 characters in its title field: a
 * new record then keeps them all in `fields`, while its title is cut to this length.
 */
const TITLE_LENGTH = 240

/** Checks a record's fields against its type, and answers the title among them. */
function titleIn({ schema, titleField }: DeclaredRecordType, fields: JsonObject): string {
  // Comes first, so that the title is only taken from fields that fit the schema.
  checked(() => checkSchemaValue(parseSchema(schema), fields, 'This record'))
  const title = String(fields[titleField]).replace(/\s+/g, ' ').trim()
  return cutText(title, TITLE_LENGTH)
}
