/** Joining two new values that were made apart from one former value. */

import { canonical, type JsonObject, jsonObject } from '@zarvo/basics/json'

/**
 * Keeps what either side changed: in objects by key, in lists by what names their entries. Where both
 * changed the same, ours counts.
 */
export function joined(former: unknown, theirs: unknown, ours: unknown): unknown {
  if (isSame(ours, former)) return theirs
  if (isSame(theirs, former) || isSame(theirs, ours)) return ours
  if (jsonObject(theirs) && jsonObject(ours)) {
    return joinedObjects(jsonObject(former) ? former : {}, theirs, ours)
  }
  if (Array.isArray(theirs) && Array.isArray(ours)) {
    return joinedLists(Array.isArray(former) ? former : [], theirs, ours)
  }
  return ours
}

function isSame(one: unknown, other: unknown): boolean {
  return one === other || (one !== undefined && canonical(one) === canonical(other))
}

function joinedObjects(former: JsonObject, theirs: JsonObject, ours: JsonObject): JsonObject {
  const keys = new Set([...Object.keys(theirs), ...Object.keys(ours)])
  const members = [...keys].map(
    (key) => [key, joined(former[key], theirs[key], ours[key])] as const,
  )
  return Object.fromEntries(members.filter(([, value]) => value !== undefined))
}

function joinedLists(former: unknown[], theirs: unknown[], ours: unknown[]): unknown[] {
  const [before, there, here] = [former, theirs, ours].map(byName)
  // Entries without names of their own make no list that could be joined.
  if (!before || !there || !here) return ours
  const names = [...here.keys()]
  let last: string | undefined
  for (const name of there.keys()) {
    if (!here.has(name)) names.splice(last === undefined ? 0 : names.indexOf(last) + 1, 0, name)
    last = name
  }
  return names
    .map((name) => joined(before.get(name), there.get(name), here.get(name)))
    .filter((entry) => entry !== undefined)
}

function byName(list: unknown[]): Map<string, unknown> | undefined {
  const named = new Map(list.map((entry) => [nameOf(entry), entry]))
  return named.size === list.length ? named : undefined
}

function nameOf(entry: unknown): string {
  const { id, field } = jsonObject(entry) ? entry : {}
  return canonical(id ?? field ?? entry)
}
