/*
 * Runs `parseSchema` on schemas that lie on its limits and on others just beyond them. The helpers
 * build schemas by count, so `chain(6)` and `wide(4)` are accepted while `chain(7)` and `wide(5)`,
 * one step further, are refused. Accepted schemas must come back as equal but separate copies, and
 * refused ones must raise the exact sentence beside them.
 */
import { expect, it } from 'vitest'
import { parseSchema } from './extensions.ts'

const object = (properties: object, rest: object = {}) => ({ type: 'object', properties, ...rest })
/**
 * All entries share one schema object, yet the parser counts it again at each place where it
 * stands.
 */
const properties = (count: number, schema: object) =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`p${index}`, schema]))
/**
 * The innermost object of `chain(n)` lies at depth n, as the root has depth 0.
 */
const chain = (levels: number): object =>
  levels === 0 ? { type: 'object' } : object({ a: chain(levels - 1) })
/** A schema of 252 nodes and one more for each extra property. */
const wide = (extra: number) =>
  object({
    ...properties(5, object(properties(49, { type: 'null' }))),
    last: object(properties(extra, { type: 'null' })),
  })

// `wide(4)` has exactly 256 nodes: the root, 5 objects with 49 nulls each (250), `last`, and its 4
// nulls.
it.each([
  { type: 'object' },
  object(
    {
      title: { type: 'string', description: 'Shown first.', enum: [null], format: 'rich-text' },
      tags: { type: 'array', items: { type: 'integer', minimum: 0.5 }, maxItems: 3 },
    },
    { required: ['title', 'title'], additionalProperties: false },
  ),
  chain(6),
  wide(4),
])('copies %#', (schema) => {
  const copy = parseSchema(schema)
  expect(copy).toStrictEqual(schema)
  expect(copy).not.toBe(schema)
})

const bounded = 'Schemas are objects with bounded depth and size.'

// `toString` appears as a type and as a required name because plain objects inherit it; neither
// lookup may take an inherited name for a declared one.
it.each([
  [{ type: 'string' }, 'The root schema must be an object.'],
  [{ type: 'toString' }, 'Each schema declares a supported type.'],
  [object({ a: [] }), bounded],
  [chain(7), bounded],
  [wide(5), bounded],
  [
    object({ a: { type: 'string', minimum: 'x' } }),
    'Unsupported schema keyword "minimum" for type string.',
  ],
  [{ type: 'object', title: 'a'.repeat(501) }, 'Schema title must be short text.'],
  [
    object({ a: { type: 'string', maxLength: 1.5 } }),
    'Schema maxLength must be a non-negative integer.',
  ],
  [object({ a: { type: 'number', maximum: '1' } }), 'Schema maximum must be a number.'],
  [object({ a: { type: 'boolean', enum: [] } }), 'Schema enums list up to 64 scalar values.'],
  [object({ a: { type: 'boolean', enum: [[]] } }), 'Schema enums list up to 64 scalar values.'],
  [object({ a: { type: 'string', format: 'email' } }), 'Unsupported string format.'],
  [object({ a: { type: 'array' } }), 'Array schemas declare items.'],
  [object({ _a: { type: 'null' } }), 'Object schemas declare up to 64 named properties.'],
  [object(properties(65, { type: 'null' })), 'Object schemas declare up to 64 named properties.'],
  [object({}, { required: ['toString'] }), 'Required properties must be declared.'],
  [object({}, { additionalProperties: 1 }), 'additionalProperties must be true or false.'],
])('refuses %#', (schema, sentence) => {
  // Given an `Error`, `toThrow` compares the whole message, not just a part of it.
  expect(() => parseSchema(schema)).toThrow(new Error(sentence))
})

it('takes any type below a root', () => {
  expect(parseSchema({ type: 'string' }, false)).toEqual({ type: 'string' })
})
