/**
 * How fields and their options are found again in other settings or another base: by id even where
 * they are retired, and by name only where they are still offered.
 */

import { type FieldOption, isActive } from './task-settings.ts'

interface Field {
  id: string
  name: string
  type: string
  retired?: true
  options?: FieldOption[]
}

/** Whether two names are the same to a person: case and the white space around them don't count. */
export function sameName(one: string, other: string): boolean {
  return one.trim().toLowerCase() === other.trim().toLowerCase()
}

/** Whether a field was found by its id, so that its options can be too. */
function isSameField(source: Field, target: Field): boolean {
  return target.id === source.id && target.type === source.type
}

/** The field that takes over another's values; `named` lists those to match by name, in order. */
export function matchField<Target extends Field>(
  source: Field,
  all: readonly Target[],
  named: readonly Target[],
): Target | undefined {
  return (
    all.find((field) => isSameField(source, field)) ??
    named.find(
      (field) => isActive(field) && field.type === source.type && sameName(field.name, source.name),
    )
  )
}

/** The target's option that stands for one of the source's. */
export function matchOption(id: string, source: Field, target: Field): string | undefined {
  if (isSameField(source, target) && target.options?.some((option) => option.id === id)) return id
  const name = source.options?.find((option) => option.id === id)?.name
  if (name === undefined) return undefined
  return target.options?.find((option) => isActive(option) && sameName(option.name, name))?.id
}

/** The target's options for those of a list that have one. */
export function matchOptions(ids: readonly string[], source: Field, target: Field): string[] {
  return ids.flatMap((id) => matchOption(id, source, target) ?? [])
}
