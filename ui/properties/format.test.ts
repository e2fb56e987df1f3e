/*
 * Checks how property values and money become text, above all for values that are empty, unknown
 * or malformed.
 */
import { expect, test } from 'vitest'
import { kitMessages } from '../messages/index.ts'
import {
  currencySymbol,
  formatPropertyNumber,
  formatPropertyValue,
  type PropertyFormatField,
  type PropertyValue,
} from './index.ts'

const stages: PropertyFormatField = {
  options: [
    { id: 'a', name: 'Draft' },
    { id: 'b', name: 'Old' },
  ],
}
const percent: PropertyFormatField = { format: { style: 'percent' } }
/**
 * Not a well-formed currency code, which `Intl.NumberFormat` refuses with an error; the number is
 * then expected plain.
 */
const unknownCurrency: PropertyFormatField = { format: { style: 'currency', currency: '???' } }

// Nothing, an empty text and an empty list read 'None', but `false` is an answer and reads 'No'.
// An option id without a name shows as itself. Percentages are stored as shown, not as fractions:
// 0.125 rounds to '0.13%', not '12.5%'.
test.each<[string, PropertyFormatField, PropertyValue | undefined]>([
  ['None', {}, undefined],
  ['None', {}, ''],
  ['None', stages, []],
  ['No', {}, false],
  ['Old, gone', stages, ['b', 'gone']],
  ['Draft', stages, 'a'],
  ['0.13%', percent, 0.125],
  ['40%', percent, 40],
  ['1234.5', {}, 1234.5],
  ['1234.5', unknownCurrency, 1234.5],
  [
    '2025-03-01 14:30 · America/Sao_Paulo',
    {},
    { dateTime: '2025-03-01T14:30', timeZone: 'America/Sao_Paulo' },
  ],
])('reads "%s"', (text, field, value) => {
  expect(formatPropertyValue(field, value, kitMessages('en').properties, 'en-US')).toBe(text)
})

test('money follows the language', () => {
  expect(currencySymbol('en', 'USD')).toBe('$')
  expect(currencySymbol('pt', 'USD')).toBe('US$')
  expect(currencySymbol('pt', 'nothing')).toBe('nothing')
  // The last argument asks for the short form: 1,250,000 is 1.25 million, rounded to 1.3M.
  expect(formatPropertyNumber('en', 1_250_000, { style: 'currency', currency: 'BRL' }, true)).toBe(
    'R$1.3M',
  )
})
