/** Whether a value is what a plugin's schema describes: a record's fields, or a tool's input. */

import { jsonObject } from '@zarvo/basics/json'
import { instant } from '@zarvo/basics/time'
import { isOneOf, within } from '@zarvo/basics/values'
import { isRichTextValue, validateContentDocument } from './content/rich-document.ts'
import { validTaskDate } from './content/task-dates.ts'
import { type Schema, SCHEMA_LIMITS } from './extensions.ts'

/**
 * Picks the member of the `Schema` union with this `type`, so that each checker sees only the
 * fields of its own kind.
 */
type SchemaOf<Type extends Schema['type']> = Extract<Schema, { type: Type }>

/** Throws when the value does not fit; `name` begins the sentence. */
export function checkSchemaValue(schema: Schema, value: unknown, name: string): void {
  // This runs before the type is looked at, so a wrong choice is answered with the list of
  // choices. A value that is listed must still pass the check of its type below.
  if ('enum' in schema && schema.enum && !isOneOf(schema.enum, value)) {
    throw new Error(`${name} is one of: ${schema.enum.join(', ')}.`)
  }
  switch (schema.type) {
    case 'object':
      return checkObject(schema, value, name)
    case 'array':
      return checkList(schema, value, name)
    case 'string':
      return checkText(schema, value, name)
    case 'number':
    case 'integer':
      return checkNumber(schema, value, name)
    case 'boolean':
      if (typeof value !== 'boolean') throw new Error(`${name} is either true or false.`)
      return
    case 'null':
      if (value !== null) throw new Error(`${name} has no value.`)
  }
}

function checkObject(schema: SchemaOf<'object'>, value: unknown, name: string): void {
  if (!jsonObject(value)) throw new Error(`${name} needs named values.`)
  const { properties = {}, required = [], additionalProperties = true } = schema
  // Only presence counts here: a required key that holds null passes, and its own schema judges
  // the null afterwards.
  const missing = required.find((key) => !Object.hasOwn(value, key))
  if (missing !== undefined) throw new Error(`${name} needs “${missing}”.`)
  for (const [key, held] of Object.entries(value)) {
    // The own-property test keeps a key such as `toString` from finding an inherited method in
    // place of a schema.
    const property = Object.hasOwn(properties, key) && properties[key]
    // The nested name replaces the outer one, so a deep failure names its nearest key and not the
    // whole path.
    if (property) checkSchemaValue(property, held, `“${key}”`)
    else if (!additionalProperties) throw new Error(`${name} has no “${key}”.`)
  }
}

function checkList(schema: SchemaOf<'array'>, value: unknown, name: string): void {
  if (!Array.isArray(value)) throw new Error(`${name} needs a list.`)
  const { minItems = 0, maxItems = Infinity, items } = schema
  // The length is judged first, so a list of the wrong size is refused before its entries are
  // looked at.
  if (!within(value.length, minItems, maxItems)) {
    throw new Error(`${name} holds ${rangeOf(minItems, maxItems)} entries.`)
  }
  for (const entry of value) checkSchemaValue(items, entry, `An entry of ${name}`)
}

/** A rich text is a document; a plain text does for one too. */
function checkText(schema: SchemaOf<'string'>, value: unknown, name: string): void {
  const { minLength = 0, maxLength = SCHEMA_LIMITS.text, format } = schema
  // A document returns here, so the length limits below bind plain texts only. Its validator is
  // not given `name` and words its own errors.
  if (format === 'rich-text' && isRichTextValue(value)) return validateContentDocument(value)
  if (typeof value !== 'string') throw new Error(`${name} needs a text.`)
  if (!within(value.length, minLength, maxLength)) {
    throw new Error(`${name} needs ${rangeOf(minLength, maxLength)} characters.`)
  }
  // Each line lets every other format through, so at most one of them really tests the value. A
  // plain text under `rich-text` passes all three.
  const isInFormat =
    (format !== 'date' || (value.length === 10 && validTaskDate(value))) &&
    (format !== 'date-time' || Number.isFinite(instant(value))) &&
    (format !== 'uri' || URL.canParse(value))
  if (!isInFormat) throw new Error(`${name} needs a valid ${format}.`)
}

function checkNumber(schema: SchemaOf<'number' | 'integer'>, value: unknown, name: string): void {
  const { type, minimum = -Infinity, maximum = Infinity } = schema
  // `Number.isFinite` converts nothing, so the text `5` is refused along with NaN and the
  // infinities.
  if (!Number.isFinite(value) || (type === 'integer' && !Number.isInteger(value))) {
    throw new Error(
      type === 'integer' ? `${name} needs a whole number.` : `${name} needs a number.`,
    )
  }
  if (!within(value, minimum, maximum)) {
    throw new Error(`${name} is ${rangeOf(minimum, maximum)}.`)
  }
}

/**
 * Words the limits for a message: 2 and 4 give `2–4`, a minimum of 2 alone gives `at least 2`, and
 * a maximum of 9 alone gives `at most 9`. Equal limits give the bare number.
 */
function rangeOf(min: number, max: number): string {
  if (min === max) return String(min)
  if (max === Infinity) return `at least ${min}`
  return min === -Infinity ? `at most ${max}` : `${min}–${max}`
}
