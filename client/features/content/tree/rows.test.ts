/*
 * Builds trees from plain lists of items and compares them, printed as indented lines, with what
 * `docsTreeRows` should give. `tree` turns the lists into a source whose lookups answer at once,
 * and a test overrides single members of that source to reach one case. Each call of `tree` starts
 * with a new name order, so nothing is remembered between trees; the last test keeps one order
 * across calls for just that reason.
 */
import type {
  CatalogueResource,
  ContentResource,
  ShortcutResolution,
  ShortcutResource,
  WorkResource,
} from '@zarvo/content-domain/resources'
import { expect, test } from 'vitest'
import { createNameOrder } from './name-order.ts'
import { docsTreeRows, type DocsTreeSource } from './rows.ts'

/** An item named by its id, in the Desk `home` unless said otherwise. */
const item = (kind: string, id: string, parentId: string, workId = 'home') =>
  ({ kind, id, parentId, workId, title: id }) as CatalogueResource
const shortcut = (id: string, parentId: string, resourceId: string, place?: string) =>
  ({
    ...item('shortcut', id, parentId),
    target: { storeId: 'store', resourceId },
    ...(place !== undefined && { place: { storeId: 'store', resourceId: place } }),
  }) as ShortcutResource
/**
 * `workId` has to equal the id: an opened row looks up its contents by the `workId` of what it
 * shows.
 */
const desk = (id: string) =>
  ({ kind: 'work', id, workId: id, parentId: null, title: id }) as WorkResource

/** The tree of the Desk `home` as lines: a row's key, and what it says beyond its name. */
function tree(
  items: CatalogueResource[],
  others: Record<string, CatalogueResource[]> = {},
  source: Partial<DocsTreeSource> = {},
): string[] {
  const lists = new Map([['home', items], ...Object.entries(others)])
  const all: ContentResource[] = [...lists.values()].flat()
  // An id that names a list resolves to a Desk made on the spot, so a Desk can be a target without
  // being an item in any list.
  const original = ({ target }: ShortcutResource): ShortcutResolution => {
    const { resourceId } = target
    const resource = lists.has(resourceId)
      ? desk(resourceId)
      : all.find(({ id }) => id === resourceId)
    return resource ? { status: 'readable', resource } : { status: 'deleted' }
  }
  const rows = docsTreeRows(desk('home'), {
    catalogue: (id) => lists.get(id) ?? [],
    hasCatalogue: (id) => lists.has(id),
    loadWork: () => {},
    original,
    isOpen: () => true,
    // A shortcut is sorted by its original's title, not by its own.
    label: ({ resource, section }) => section ?? resource.title,
    order: createNameOrder('en-US'),
    ...source,
  })
  return rows.map(({ key, level, resource, status, overlay }) => {
    // The shown item's id is added only where the key does not end in it: `link/note` stands
    // alone, while the shortcut `to b` prints as `to b b`.
    const shown = key.endsWith(`/${resource.id}`) || key === resource.id ? [] : [resource.id]
    const words = [key, ...shown, status, overlay && 'overlay'].filter(Boolean)
    return '  '.repeat(level - 1) + words.join(' ')
  })
}

test('rows follow each other by name, numbers as numbers, and folders show what is in them', () => {
  const items = [
    item('page', 'note 10', 'home'),
    item('page', 'inside', 'Folder'),
    item('page', 'Note 2', 'home'),
    item('folder', 'Folder', 'home'),
    item('canvas', 'canvas', 'home'),
    item('view', 'of a base', 'home'),
    item('work-view', 'tasks', 'Folder'),
  ]
  expect(tree(items)).toEqual(['Folder', '  inside', '  tasks', 'Note 2', 'note 10'])
  expect(tree(items, {}, { canvases: true, isOpen: () => false })).toEqual([
    'canvas',
    'Folder',
    'Note 2',
    'note 10',
  ])
})

test('shortcuts that lead back to where they are end there', () => {
  const items = [
    item('folder', 'a', 'home'),
    item('folder', 'b', 'home'),
    shortcut('to b', 'a', 'b'),
    shortcut('to a', 'b', 'a'),
    shortcut('to home', 'home', 'home'),
    shortcut('gone', 'home', 'nothing'),
  ]
  // Under `a`, `to b` opens `b`, where `to a` meets `a` still on the branch and stops as `above`.
  // The branch is left again afterwards, so `b` opens in full at the top.
  expect(tree(items)).toEqual([
    'a',
    '  to b b',
    '    to b/to a a above',
    'b',
    '  to a a',
    '    to a/to b b above',
    'gone deleted',
    'to home home above',
  ])
})

test('a Desk’s shortcut shows its notes, and its canvas pages in a group', () => {
  const other = [
    item('page', 'note', 'other', 'other'),
    item('canvas', 'page 1', 'other', 'other'),
    item('work-view', 'tasks', 'other', 'other'),
  ]
  const items = [shortcut('link', 'home', 'other')]
  expect(tree(items, { other })).toEqual([
    'link other',
    '  link/note',
    '  link/canvas other',
    '    link/canvas/page 1',
  ])
  const asked: string[] = []
  // The empty list is still needed, as it makes `other` resolve to a Desk. `home` is not asked
  // for, since only opened foreign rows load theirs.
  tree(items, { other: [] }, { hasCatalogue: () => false, loadWork: (id) => asked.push(id) })
  expect(asked).toEqual(['other'])
})

test('an overlay shows in its place, and in General once the place can’t be read', () => {
  const overlay = shortcut('mine', 'home', 'note', 'elsewhere')
  const items = [item('folder', 'Folder', 'home'), item('page', 'note', 'home'), overlay]
  expect(tree(items)).toEqual(['Folder', 'note'])
  // Only an answer of false brings the overlay out; undefined, as above, keeps it hidden. Both
  // rows sort as `note`, so they keep the order of the items.
  expect(tree(items, {}, { placeReadable: () => false })).toEqual(['Folder', 'note', 'mine note'])
  const overlays = (place: string) => (place === 'Folder' ? [overlay] : [])
  expect(tree(items, {}, { overlays })).toEqual(['Folder', '  mine note overlay', 'note'])
})

test('names that change move their rows, and rows of one name stay as they were', () => {
  const order = createNameOrder('en-US')
  const sorted = (...names: string[]) => {
    const rows = names.map((name) => ({ key: name.slice(0, 1), name: name.slice(1) }))
    return order('Desk', rows, ({ name }) => name)
      .map(({ key }) => key)
      .join('')
  }
  expect(sorted('1pear', '2apple', '3Pear', '4fig')).toBe('2413')
  // The same names in another input order: the remembered order is returned without sorting.
  expect(sorted('3Pear', '1pear', '2apple', '4fig')).toBe('2413')
  expect(sorted('1pear', '2plum', '3Pear', '4fig', '5apple')).toBe('54132')
  // The rows that are gone leave holes between the remembered places 0 and 3, which must be
  // dropped before sorting.
  expect(sorted('5apple', '3Pear')).toBe('53')
})
