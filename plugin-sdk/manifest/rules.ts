/** What every part of a manifest is checked with. A check that fails says so in one sentence. */
import { type JsonObject, jsonObject, keyCheck } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { isText } from '@zarvo/basics/text'
import { within } from '@zarvo/basics/values'
import { contributionIdentity } from '@zarvo/contracts/daemon/primitives'

/** The sentence is for the plugin's author, and shown as it stands. */
export function ensure(holds: boolean, sentence: string): asserts holds {
  if (!holds) throw new Refusal(sentence)
}

export const keys = keyCheck('Unsupported plugin manifest field.')

export const localId = contributionIdentity

/** One line that says something. */
export function plainText(value: unknown, limit = 100): value is string {
  return isText(value, limit, true) && !/[\x00-\x1f]/.test(value)
}

/** A file of the bundle, which never leads out of it. */
export function pluginPath(value: unknown, ending: string): value is string {
  return (
    isText(value, 180) &&
    /^[\w./-]+$/.test(value) &&
    value.endsWith(ending) &&
    !value.split('/').some((part) => ['', '.', '..'].includes(part))
  )
}

/** An icon's outline; the sentence is for what is no icon at all. */
export function checkIcon(value: unknown, sentence: string): void {
  ensure(jsonObject(value), sentence)
  const { path } = keys(value, ['path'])
  ensure(
    isText(path, 2048) && /^[Mm]\s*[+-]?[\d.][MmLlHhVvCcSsQqTtAaZzEe\d.,+\s-]*$/.test(path),
    'Invalid icon path.',
  )
}

/** A list of so many different texts, each of a form. */
export function uniqueTexts(
  value: unknown,
  most: number,
  form: (entry: unknown) => boolean,
): value is string[] {
  return (
    Array.isArray(value) &&
    within(value.length, 1, most) &&
    new Set(value).size === value.length &&
    value.every(form)
  )
}

/** What a list of contributions must be, with the sentence for each fault. */
export interface Family {
  least?: number
  most: number
  count: string
  /** The field that tells its entries apart. */
  id?: string
  idForm?: (value: unknown) => boolean
  /** What else an entry needs to be one, beside its own id. */
  needs?: (entry: JsonObject) => boolean
  invalid: string
  keys: readonly string[]
}

/** Checks the entries one after another, each whole before the next. */
export function checkFamily(
  value: unknown,
  family: Family,
  check: (entry: JsonObject) => void = () => {},
): void {
  const { least = 0, most, count, id = 'id', idForm = localId, needs, invalid } = family
  ensure(Array.isArray(value) && within(value.length, least, most), count)
  const taken = new Set<unknown>()
  for (const entry of value as unknown[]) {
    ensure(
      jsonObject(entry) && idForm(entry[id]) && !taken.has(entry[id]) && (needs?.(entry) ?? true),
      invalid,
    )
    taken.add(entry[id])
    check(keys(entry, family.keys))
  }
}

export const titled =
  (limit = 100) =>
  ({ title }: JsonObject): boolean =>
    plainText(title, limit)
