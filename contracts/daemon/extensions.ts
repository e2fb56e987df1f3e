/**
 * How plugins describe data: the bounded subset of JSON Schema in which they declare the fields of
 * their records and the input of their agent tools.
 */

import { fieldsOf, type JsonObject, jsonObject, plainCopy } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isWhole, within } from '@zarvo/basics/values'

/**
 * The limits that the checks below apply are inclusive. `description` bounds titles as well, and
 * `nodes` counts the whole schema, root included.
 */
export const SCHEMA_LIMITS = {
  /** Below the root, which is at depth 0. */
  depth: 6,
  properties: 64,
  enum: 64,
  nodes: 256,
  /** UTF-16 units of one text in a record. */
  text: 1_000_000,
  description: 500,
} as const

const FORMATS = ['rich-text', 'date', 'date-time', 'uri'] as const

interface SchemaWords {
  title?: string
  description?: string
}
type Scalar = string | number | boolean | null

export interface ObjectSchema extends SchemaWords {
  type: 'object'
  properties?: Record<string, Schema>
  required?: string[]
  additionalProperties?: boolean
}

export type Schema =
  | ObjectSchema
  | (SchemaWords & { type: 'array'; items: Schema; minItems?: number; maxItems?: number })
  | (SchemaWords & {
      type: 'string'
      enum?: Scalar[]
      minLength?: number
      maxLength?: number
      format?: (typeof FORMATS)[number]
    })
  | (SchemaWords & {
      /**
       * Bounds may be fractions even for integers: a `minimum` of 0.5 is accepted.
       */
      type: 'number' | 'integer'
      enum?: Scalar[]
      minimum?: number
      maximum?: number
    })
  | (SchemaWords & { type: 'boolean'; enum?: Scalar[] })
  | (SchemaWords & { type: 'null' })

/** The keywords of each type, beside those that every node may have. */
const KEYWORDS = new Map<unknown, readonly string[]>([
  ['object', ['properties', 'required', 'additionalProperties']],
  ['array', ['items', 'minItems', 'maxItems']],
  ['string', ['enum', 'minLength', 'maxLength', 'format']],
  ['number', ['enum', 'minimum', 'maximum']],
  ['integer', ['enum', 'minimum', 'maximum']],
  ['boolean', ['enum']],
  ['null', []],
])
/**
 * One to 64 characters, the first a letter. That refuses `_a`, and with it special names such as
 * `__proto__`.
 */
const propertyName = /^[A-Za-z][A-Za-z0-9_]{0,63}$/

/** A copy of a schema, which must describe an object unless it stands below another. */
export function parseSchema(value: unknown): ObjectSchema
/**
 * Only the call without a second argument promises an `ObjectSchema`; passing a boolean, even
 * `true`, gives the wider type.
 */
export function parseSchema(value: unknown, root: boolean): Schema
export function parseSchema(value: unknown, root = true): Schema {
  // Checking comes before copying, so only a schema of bounded depth and size is copied.
  checkNode(value, 0, { nodes: 0 })
  if (root && fieldsOf(value).type !== 'object') {
    throw new Error('The root schema must be an object.')
  }
  return plainCopy(value) as Schema
}

/**
 * Walks the schema depth first and throws at the first broken rule. `depth` belongs to one branch,
 * while `walk` is a single object shared by all branches, so its count covers the whole tree. The
 * depth limit also ends the walk of a value that contains itself.
 */
function checkNode(value: unknown, depth: number, walk: { nodes: number }): void {
  // Counted before the comparison: the 256th node still passes and the 257th throws.
  walk.nodes += 1
  if (!jsonObject(value) || walk.nodes > SCHEMA_LIMITS.nodes || depth > SCHEMA_LIMITS.depth) {
    throw new Error('Schemas are objects with bounded depth and size.')
  }
  // Has to run before the branches below: it settles that `type` is a known one and that no
  // keyword of another type is present.
  checkKeywords(value)
  if (value.type === 'array') {
    if (value.items === undefined) throw new Error('Array schemas declare items.')
    checkNode(value.items, depth + 1, walk)
  }
  if (value.type === 'object') {
    // The number and names of the properties are checked before the walk enters them.
    const properties = checkedProperties(value.properties)
    for (const property of Object.values(properties)) checkNode(property, depth + 1, walk)
    const { required, additionalProperties } = value
    if (required !== undefined && !areDeclared(required, properties)) {
      throw new Error('Required properties must be declared.')
    }
    if (additionalProperties !== undefined && typeof additionalProperties !== 'boolean') {
      throw new Error('additionalProperties must be true or false.')
    }
  }
}

function checkKeywords(node: JsonObject): void {
  const keywords = KEYWORDS.get(node.type)
  if (!keywords) throw new Error('Each schema declares a supported type.')
  const allowed = ['type', 'title', 'description', ...keywords]
  // Once foreign keys are refused, the checks below need not ask for the type: a `minLength` that
  // is still here can only belong to a string.
  const foreign = Object.keys(node).find((key) => !allowed.includes(key))
  if (foreign !== undefined) {
    throw new Error(`Unsupported schema keyword "${foreign}" for type ${String(node.type)}.`)
  }
  const check = (
    keys: string[],
    valid: (value: unknown) => boolean,
    sentence: (key: string) => string,
  ) => {
    for (const key of keys) {
      // A keyword set to `undefined` counts as absent, not as a wrong value.
      if (node[key] !== undefined && !valid(node[key])) throw new Error(sentence(key))
    }
  }
  const words = (value: unknown) => hasUnits(value, 0, SCHEMA_LIMITS.description)
  check(['title', 'description'], words, (key) => `Schema ${key} must be short text.`)
  const sizes = ['minLength', 'maxLength', 'minItems', 'maxItems']
  check(
    sizes,
    (value) => isWhole(value, 0),
    (key) => `Schema ${key} must be a non-negative integer.`,
  )
  // `Number.isFinite` converts nothing, so the text `'1'` is refused, as are `NaN` and the
  // infinities.
  check(['minimum', 'maximum'], Number.isFinite, (key) => `Schema ${key} must be a number.`)
  if (node.enum !== undefined && !isEnum(node.enum)) {
    throw new Error('Schema enums list up to 64 scalar values.')
  }
  if (node.format !== undefined && !isOneOf(FORMATS, node.format)) {
    throw new Error('Unsupported string format.')
  }
}

/**
 * An empty list is refused, since no value could match it. Entries need not suit the type of their
 * node: a string schema may list `null`.
 */
function isEnum(value: unknown): boolean {
  return (
    Array.isArray(value) &&
    within(value.length, 1, SCHEMA_LIMITS.enum) &&
    value.every((entry) => entry === null || ['string', 'number', 'boolean'].includes(typeof entry))
  )
}

/**
 * An object schema without `properties` is treated as having none, so any name in its `required`
 * is then undeclared.
 */
function checkedProperties(value: unknown = {}): JsonObject {
  const names = Object.keys(fieldsOf(value))
  if (
    !jsonObject(value) ||
    names.length > SCHEMA_LIMITS.properties ||
    !names.every((name) => propertyName.test(name))
  ) {
    throw new Error('Object schemas declare up to 64 named properties.')
  }
  return value
}

/**
 * `Object.hasOwn` leaves out inherited names, so `toString` counts only if the schema declares it.
 * Repeated names pass, and an empty list does too.
 */
function areDeclared(required: unknown, properties: JsonObject): boolean {
  return (
    Array.isArray(required) &&
    required.every((name) => typeof name === 'string' && Object.hasOwn(properties, name))
  )
}
