/**
 * What a record keeps when it moves into another base: which of the destination's Ruzavures it
 * carries, which values go along and under which fields, and what is lost.
 */

import { matchField, matchOption, matchOptions, sameName } from './definition-matching.ts'
import {
  fitsMain,
  isActiveMain,
  type RecordFieldValue,
  type Ruzavure,
  type RuzavureField,
  ruzavureField,
} from './ruzavures.ts'
import { isActive } from './task-settings.ts'

/** A Ruzavure of a base, as far as a move looks at it. */
export interface BaseRuzavure extends Pick<
  Ruzavure,
  'title' | 'canBeMain' | 'retired' | 'appliesTo' | 'fields'
> {
  id: string
}

export interface MovedRecord {
  /** The main Ruzavure first. */
  ruzavures: string[]
  fields?: Record<string, RecordFieldValue>
}

export interface RecordMove extends Required<MovedRecord> {
  /** Titles of the Ruzavures that found no place. */
  unmatchedRuzavures: string[]
  /** Names of the fields that lost their value, or a part of it. */
  unmatchedFields: string[]
  /** The titles of the main Ruzavure and of the one that took its place without matching it. */
  mappedMain?: { from: string; to: string }
}

function mapRuzavures(
  from: readonly BaseRuzavure[],
  to: readonly BaseRuzavure[],
  record: MovedRecord,
  fallbackMainId: string | undefined,
) {
  const [mainId, ...roleIds] = record.ruzavures
  const source = from.find(({ id }) => id === mainId)
  const mains = to.filter(isActiveMain)
  const matched = source && mains.find(({ title }) => sameName(title, source.title))
  const main = matched ?? mains.find(({ id }) => id === fallbackMainId) ?? mains[0]
  if (!main) throw new Error('The destination base has no active main Ruzavure.')

  const carried = [main]
  const unmatched: string[] = []
  const isReplaced = source !== undefined && matched === undefined
  if (isReplaced) unmatched.push(source.title)
  for (const roleId of roleIds) {
    const role = from.find(({ id }) => id === roleId)
    if (!role) continue
    const match = to.find(
      (candidate) =>
        isActive(candidate) &&
        !carried.includes(candidate) &&
        sameName(candidate.title, role.title) &&
        fitsMain(candidate, main.id),
    )
    if (match) carried.push(match)
    else unmatched.push(role.title)
  }
  return {
    carried,
    unmatched,
    mappedMain: isReplaced ? { from: source.title, to: main.title } : undefined,
  }
}

/** The value as the target field can hold it; nothing when it finds no place there. */
function mapValue(
  value: RecordFieldValue,
  source: RuzavureField,
  target: RuzavureField,
): RecordFieldValue | undefined {
  if (target.type === 'multi-select' && Array.isArray(value)) {
    const options = matchOptions(value, source, target)
    return options.length > 0 ? options : undefined
  }
  if (target.type === 'select' && typeof value === 'string') {
    return matchOption(value, source, target)
  }
  return value
}

/** Whether a mapped value says less than the record's own; an empty list has nothing to lose. */
function isLess(mapped: RecordFieldValue | undefined, value: RecordFieldValue): boolean {
  if (Array.isArray(value)) return (Array.isArray(mapped) ? mapped.length : 0) < value.length
  return mapped === undefined
}

export function mapRecordMove(
  fromRuzavures: readonly BaseRuzavure[],
  toRuzavures: readonly BaseRuzavure[],
  record: MovedRecord,
  fallbackMainId?: string,
): RecordMove {
  const { carried, unmatched, mappedMain } = mapRuzavures(
    fromRuzavures,
    toRuzavures,
    record,
    fallbackMainId,
  )
  const all = toRuzavures.flatMap(({ fields }) => fields)
  const others = toRuzavures.filter((entry) => isActive(entry) && !carried.includes(entry))
  const named = [...carried, ...others].flatMap(({ fields }) => fields)

  const lost = new Set<string>()
  /** By target field: the value it takes, and the name of the field it comes from. */
  const placed = new Map<string, { value: RecordFieldValue; name: string }>()
  for (const [fieldId, held] of Object.entries(record.fields ?? {})) {
    const source = ruzavureField(fromRuzavures, fieldId)
    if (source?.type === 'relation') continue
    const target = source && matchField(source, all, named)
    const name = source?.name ?? fieldId
    const value = target && mapValue(held, source, target)
    if (!target || isLess(value, held)) lost.add(name)
    if (!target || value === undefined) continue
    // Two fields can land on one. The later value stands, and the person hears of the earlier.
    const replaced = placed.get(target.id)
    if (replaced) lost.add(replaced.name)
    placed.set(target.id, { value, name })
  }
  return {
    ruzavures: carried.map(({ id }) => id),
    fields: Object.fromEntries([...placed].map(([id, { value }]) => [id, value])),
    unmatchedRuzavures: unmatched,
    unmatchedFields: [...lost],
    ...(mappedMain && { mappedMain }),
  }
}
