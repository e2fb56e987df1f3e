/** The records of bases: the Ruzavures that they carry, and the values of their fields. */

import { canonical } from '@zarvo/basics/json'
import type { PageResource, RuzavureResource } from '@zarvo/content-domain/resources'
import {
  isRichTextValue,
  validateContentDocument,
} from '@zarvo/contracts/daemon/content/rich-document'
import {
  BASE_LIMITS,
  fitsMain,
  isActiveMain,
  isBase,
  type RecordFieldValue,
  type RuzavureField,
  ruzavureField,
} from '@zarvo/contracts/daemon/content/ruzavures'
import { fieldValue } from '@zarvo/contracts/daemon/content/task-settings'
import { isWebAddress } from '@zarvo/contracts/daemon/content/web-links'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { checked, invalid } from '../refusal.ts'
import { findItem } from '../store/items.ts'
import { fits } from '../tasks/definitions.ts'
import { ruzavuresIn } from './lookups.ts'

/** What a record says does not fit its base. */
const misfit = (message: string) => invalid(message, 'record-fields')

export const recordCommands: CommandHandlers<'set-ruzavures' | 'set-page-fields'> = {
  'set-ruzavures'(transaction, { id, ruzavures }) {
    // Takes the list as it comes. Whether it fits the base is for `checkRecords` to say.
    transaction.edit(id, 'page').ruzavures = ruzavures
  },

  'set-page-fields'(transaction, { id, fields: changes }) {
    const page = transaction.edit(id, 'page')
    const fields = { ...page.fields }
    // Null takes a field away, and fields that aren't named stay: {a: 1, b: 2} changed by {a:
    // null, c: 3} becomes {b: 2, c: 3}.
    for (const [fieldId, value] of Object.entries(changes)) {
      if (value === null) delete fields[fieldId]
      else fields[fieldId] = value
    }
    // A record without values has no `fields` at all, rather than an empty object.
    if (Object.keys(fields).length > 0) page.fields = fields
    else delete page.fields
  },
}

/**
 * Records have to fit their base only once an operation is through: one that moves between bases
 * carries what neither knows on its way. What a record had before is not judged again, since its
 * base may have changed around it.
 */
export function checkRecords(transaction: Transaction): void {
  // Remembers the definitions of each base for this one run, so that many changed records of a
  // base cost a single query.
  const known = new Map<string, RuzavureResource[]>()
  const definedIn = (baseId: string) => {
    const ruzavures = known.get(baseId) ?? ruzavuresIn(transaction, baseId)
    known.set(baseId, ruzavures)
    return ruzavures
  }
  for (const record of transaction.touched('page')) {
    const { ruzavures = [], fields = {}, workId } = record
    // A page that carries nothing fits anywhere, in a base or out of it. This also lets a record
    // give up its Ruzavures and fields altogether.
    if (ruzavures.length === 0 && Object.keys(fields).length === 0) continue
    const base = transaction.find(workId)
    if (!base || !isBase(base)) throw misfit('Only the records of a base carry Ruzavures.')
    const former = formerIn(transaction, record)
    if (!isSame(ruzavures, former.ruzavures)) {
      checkRuzavures(ruzavures, former.ruzavures ?? [], definedIn(workId))
    }
    for (const [fieldId, value] of Object.entries(fields)) {
      // Stands before the lookup of the field, so a value that was there before may stay even when
      // its field is gone from the base.
      if (isSame(value, former.fields?.[fieldId])) continue
      const field = ruzavureField(definedIn(workId), fieldId)
      if (!field) throw misfit('This base doesn’t have this field any more.')
      checkValue(field, value)
    }
  }
}

function isSame(value: unknown, former: unknown): boolean {
  // Something that wasn't there before is never the same, so new values are always judged.
  return former !== undefined && canonical(value) === canonical(former)
}

/** What a record had in the same base before this operation. */
function formerIn(
  { file }: Transaction,
  { id, workId }: PageResource,
): Pick<PageResource, 'ruzavures' | 'fields'> {
  const saved = findItem(file.database, file.storeId, id)
  // A new record, or one that came from another base, has no past here, and everything that it
  // carries is judged.
  return saved?.kind === 'page' && saved.workId === workId ? saved : {}
}

/**
 * The first id is the main Ruzavure and the rest are roles. From [a, x] to [a, x, y] only y is
 * judged; from [a, x] to [b, x] both b and x are, since x has to go with the new main one.
 */
function checkRuzavures(
  [mainId, ...roleIds]: readonly string[],
  [formerMainId, ...formerRoleIds]: readonly string[],
  defined: readonly RuzavureResource[],
): void {
  const named = (id: string | undefined) => defined.find((ruzavure) => ruzavure.id === id)
  const main = named(mainId)
  // An unchanged main one passes even if it is retired or gone, so `main` may be missing further
  // down. With fields but no Ruzavures before or now, both ids are undefined and nothing is
  // refused; emptying a list that had a main one is refused while fields remain.
  if (mainId !== formerMainId && !(main && isActiveMain(main))) {
    throw misfit('Choose a main Ruzavure of this base.')
  }
  for (const roleId of roleIds) {
    if (mainId === formerMainId && formerRoleIds.includes(roleId)) continue
    const role = named(roleId)
    if (!role) throw misfit('This base doesn’t have this Ruzavure any more.')
    // `mainId` is there whenever a role is, because roles only start at the second place of the
    // list.
    if (!fitsMain(role, mainId!)) {
      throw misfit(
        main
          ? `“${role.title}” doesn’t go with “${main.title}”.`
          : `“${role.title}” doesn’t go with this record.`,
      )
    }
  }
}

/** Whether a value is one that its field can hold. */
function checkValue(field: RuzavureField, value: RecordFieldValue): void {
  const unfit = () => misfit(`“${field.name}” can’t hold this value.`)
  switch (field.type) {
    case 'relation':
      // No value is accepted for such a field, whatever it looks like.
      throw misfit(`“${field.name}” links records, which is done with relations.`)
    case 'rich-text':
      if (!isRichTextValue(value)) throw unfit()
      checked(() => validateContentDocument(value))
      // Counts bytes and not characters, so a text with many accented letters reaches the limit
      // sooner.
      if (Buffer.byteLength(value.editorState) > BASE_LIMITS.richTextBytes) {
        throw misfit(`“${field.name}” holds at most 128 KiB of text.`)
      }
      return
    default: {
      // Every other type holds plain values, so rich text is turned away before `fieldValue` and
      // `fits` see it.
      if (isRichTextValue(value)) throw unfit()
      checked(() => fieldValue(value))
      if (!fits(field, value)) throw unfit()
      // An address has to pass this on top of `fits`, and gets a message that says what is
      // expected.
      if (field.type === 'url' && !isWebAddress(String(value))) {
        throw misfit(`“${field.name}” needs an http or https address.`)
      }
    }
  }
}
