/*
 * Follows mapRecordMove through its two stages: first the record's Ruzavures are matched to those
 * of the destination base, then its field values are carried into the matching fields. Small
 * literal bases stand in for both sides, and the expectations cover what is reported as lost as
 * well as what arrives.
 */
import { describe, expect, it } from 'vitest'
import { type BaseRuzavure, mapRecordMove } from './record-moves.ts'
import type { RuzavureField } from './ruzavures.ts'

/**
 * Active, able to be main and without fields unless `more` says otherwise.
 */
const ruzavure = (id: string, title: string, more: Partial<BaseRuzavure> = {}): BaseRuzavure => ({
  id,
  title,
  canBeMain: true,
  fields: [],
  ...more,
})
const role = { canBeMain: false }

describe('records that move into another base', () => {
  it('finds their main Ruzavure by title, and else takes another one', () => {
    const from = [ruzavure('1', 'Contact')]
    const record = { ruzavures: ['1'] }
    const company = ruzavure('2', 'Company')
    // ` contact` wins over Company, which stands first, because titles match regardless of case
    // and outer spaces.
    expect(mapRecordMove(from, [company, ruzavure('3', ' contact')], record)).toEqual({
      ruzavures: ['3'],
      fields: {},
      unmatchedRuzavures: [],
      unmatchedFields: [],
    })
    // No title matches here, so the fallback ID decides; without it Company, the first active main
    // one, would be taken.
    expect(mapRecordMove(from, [company, ruzavure('4', 'Deal')], record, '4')).toMatchObject({
      ruzavures: ['4'],
      unmatchedRuzavures: ['Contact'],
      mappedMain: { from: 'Contact', to: 'Deal' },
    })
    // The title matches, but a retired Ruzavure cannot be main, and no other is left.
    expect(() =>
      mapRecordMove(from, [ruzavure('5', 'Contact', { retired: true })], record),
    ).toThrow(new Error('The destination base has no active main Ruzavure.'))
  })

  it('keeps the roles that go with the new main one, each once', () => {
    const from = [
      ruzavure('1', 'Contact'),
      ruzavure('2', 'Lead', role),
      ruzavure('3', 'Lead', role),
      ruzavure('4', 'Partner', role),
      ruzavure('5', 'contact', role),
    ]
    const to = [
      ruzavure('a', 'Contact'),
      ruzavure('b', 'lead', role),
      ruzavure('c', 'Partner', { ...role, appliesTo: ['other'] }),
    ]
    // The first Lead takes `b`, so the second finds it used. Partner applies only to another main
    // one, and the role `contact` meets `a`, already carried. `gone` is not defined in the source
    // base and is skipped without a report.
    const move = mapRecordMove(from, to, { ruzavures: ['1', '2', '3', '4', '5', 'gone'] })
    expect(move.ruzavures).toEqual(['a', 'b'])
    expect(move.unmatchedRuzavures).toEqual(['Lead', 'Partner', 'contact'])
  })

  it('carries values into the fields that match, and tells what is lost', () => {
    const option = (id: string, name: string) => ({ id, name })
    const fields: RuzavureField[] = [
      { id: 'site', name: 'Site', type: 'url' },
      { id: 'size', name: 'Size', type: 'select', options: [option('s', 'Small')] },
      {
        id: 'tags',
        name: 'Tags',
        type: 'multi-select',
        options: [option('1', 'One'), option('2', 'Two'), option('3', 'Three')],
      },
      { id: 'none', name: 'None', type: 'multi-select', options: [] },
      { id: 'note', name: 'Note', type: 'text' },
      { id: 'memo', name: 'note ', type: 'text' },
      {
        id: 'boss',
        name: 'Boss',
        type: 'relation',
        relation: { target: 'any', cardinality: 'many-to-one', inverseName: 'Team' },
      },
    ]
    const to = [
      ruzavure('a', 'Contact', {
        fields: [
          { id: 'site', name: 'Address', type: 'url', retired: true },
          {
            id: 'format',
            name: 'size',
            type: 'select',
            options: [{ ...option('s', 'Small'), retired: true }],
          },
          {
            id: 'labels',
            name: 'Tags',
            type: 'multi-select',
            options: [option('l1', 'one'), option('l3', 'three')],
          },
          { id: 'none', name: 'None', type: 'multi-select', options: [] },
          { id: 'text', name: 'Note', type: 'text' },
        ],
      }),
    ]
    const move = mapRecordMove([ruzavure('1', 'Contact', { fields })], to, {
      ruzavures: ['1'],
      fields: {
        site: 'https://example.com/',
        size: 's',
        tags: ['1', '2', '3'],
        none: [],
        note: 'first',
        memo: 'second',
        boss: 'x',
        gone: 1,
      },
    })
    // `site` arrives by its ID although the target is renamed and retired. Size finds only a
    // retired option and is lost; Tags keeps two of three values and is still reported. The empty
    // `none` is neither carried nor lost, the relation `boss` is passed over silently, and `gone`,
    // having no definition, is reported by its ID.
    expect(move.fields).toEqual({
      site: 'https://example.com/',
      labels: ['l1', 'l3'],
      text: 'second',
    })
    // Both notes land on one field: the earlier one is lost, and said to be.
    expect(move.unmatchedFields).toEqual(['Size', 'Tags', 'Note', 'gone'])
  })
})
