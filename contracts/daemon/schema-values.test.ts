/*
 * Judges values against one schema that covers most field kinds. Each row holds a value and, if it
 * must be refused, part of the expected sentence.
 */
import { expect, test } from 'vitest'
import { contentDocument } from './content/rich-document.ts'
import type { Schema } from './extensions.ts'
import { checkSchemaValue } from './schema-values.ts'

/**
 * `additionalProperties: false` is what lets the last row fail: `toString` is inherited by every
 * plain object, yet counts as undeclared here.
 */
const entry: Schema = {
  type: 'object',
  required: ['name'],
  additionalProperties: false,
  properties: {
    name: { type: 'string', minLength: 2, maxLength: 4 },
    size: { type: 'number', maximum: 9 },
    count: { type: 'integer' },
    state: { type: 'string', enum: ['on', 'off'] },
    day: { type: 'string', format: 'date' },
    site: { type: 'string', format: 'uri' },
    notes: { type: 'string', format: 'rich-text' },
    tags: { type: 'array', items: { type: 'string' }, maxItems: 1 },
    inner: { type: 'object' },
  },
}

// The rows without a sentence must pass. `2027-02-30` has the right length and shape, so only a
// check against the calendar refuses it.
test.each<[object, string?]>([
  [{ name: 'Ana', size: 1.5, count: 2, state: 'on', day: '2027-01-01', site: 'https://a.example' }],
  [{ name: 'Ana', notes: contentDocument('Text'), tags: ['a'], inner: { any: 1 } }],
  [{}, 'It needs “name”.'],
  [{ name: 'A' }, '“name” needs 2–4 characters.'],
  [{ name: 'Ana', size: 10 }, '“size” is at most 9.'],
  [{ name: 'Ana', count: 1.5 }, '“count” needs a whole number.'],
  [{ name: 'Ana', state: 'idle' }, '“state” is one of: on, off.'],
  [{ name: 'Ana', day: '2027-02-30' }, '“day” needs a valid date.'],
  [{ name: 'Ana', site: 'a b' }, '“site” needs a valid uri.'],
  [
    { name: 'Ana', notes: { version: 1, editorState: '{}' } },
    'Document nodes need a supported type',
  ],
  [{ name: 'Ana', tags: ['a', 'b'] }, '“tags” holds 0–1 entries.'],
  [{ name: 'Ana', tags: [1] }, 'An entry of “tags” needs a text.'],
  [{ name: 'Ana', toString: 1 }, 'It has no “toString”.'],
])('judges %j', (value, sentence) => {
  // The check is wrapped in a function because `expect` has to make the call itself to catch what
  // it throws.
  const check = () => checkSchemaValue(entry, value, 'It')
  if (sentence === undefined) expect(check).not.toThrow()
  else expect(check).toThrow(sentence)
})
