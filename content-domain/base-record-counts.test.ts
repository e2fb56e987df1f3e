import { expect, test } from 'vitest'
import { baseRecordCounts } from './base-record-counts.ts'
import type { PageResource } from './resources.ts'

const BASE = 'base'

function page(fields: Partial<PageResource>): PageResource {
  return {
    id: 'page',
    kind: 'page',
    homeStoreId: 'store',
    workId: BASE,
    parentId: BASE,
    policyId: 'policy',
    policySource: 'parent',
    title: '',
    revision: 1,
    createdAt: '',
    updatedAt: '',
    document: { version: 1, editorState: '' },
    ...fields,
  }
}

test('counts the live records of one base, each once for every Ruzavure', () => {
  const records = [
    page({ ruzavures: ['person', 'client'] }),
    page({ ruzavures: ['person', 'person'] }),
    page({ ruzavures: [] }),
    page({}),
    page({ ruzavures: ['person'], deletedAt: '2027-01-01T00:00:00.000Z' }),
    page({ ruzavures: ['person'], workId: 'elsewhere' }),
  ]
  expect(baseRecordCounts(records, BASE)).toEqual({
    total: 2,
    ruzavures: { person: 2, client: 1 },
  })
  expect(baseRecordCounts([], BASE)).toEqual({ total: 0, ruzavures: {} })
})
