/*
 * Checks the search from the words around a match up to whole answers. A table of texts tries
 * `snippetAround` alone; the second test fills an in-memory service, lets the cloud's search
 * answer from it, and reads the groups that come back. It then swaps in a search that fails, so
 * the order of its steps matters.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { cloud } from '@zarvo/modules/cloud'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { useContentSearch } from './index.ts'
import { snippetAround } from './snippet.ts'

// Needles are given folded, while the match keeps its own spelling and length: `strasse` has seven
// letters, the `Straße` it finds six. In the long case 60 letters before are cut to 40 and 90
// after to 80, so both sides get an ellipsis.
test.each([
  ['Três ações\n de teste', 'acoes', ['Três ', 'ações', ' de teste']],
  [
    'Tre\u0302s ac\u0327o\u0303es de teste',
    'acoes',
    ['Tre\u0302s ', 'ac\u0327o\u0303es', ' de teste'],
  ],
  ['Die Straße', 'strasse', ['Die ', 'Straße', '']],
  [`${'a'.repeat(60)}!${'b'.repeat(90)}`, '!', [`…${'a'.repeat(40)}`, '!', `${'b'.repeat(80)}…`]],
  ['Nothing', 'acoes', undefined],
])('the words around a match stand as they were written: %s', (text, needle, expected) => {
  const snippet = snippetAround(text, needle)
  expect(snippet && [snippet.before, snippet.match, snippet.after]).toEqual(expected)
})

test('a word is found in notes, names and Desks, and a store that is away leaves the rest', async () => {
  const service = contentServiceInMemory()
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await navigation.createWork('Plan of the garden')
  const { id: parentId } = store.work!
  const made = { id: crypto.randomUUID(), parentId }
  await navigation.apply([
    {
      type: 'create-page',
      ...made,
      title: 'Beds',
      document: contentDocument('O novo plañ é este'),
    },
  ])
  await navigation.createChild('file', 'planes.txt')
  cloud.useSearch(async (storeId, query) => {
    if (storeId !== service.store.identity.storeId) throw new Error('Away')
    return { hits: service.store.search(query, {}) }
  })

  const { query } = useContentSearch(navigation)
  const { groups, partial } = await query(' PLAN ')
  expect(groups.map(({ title }) => title)).toEqual(['Notes & Files'])
  // `planes.txt` begins with the needle and leads. The other two titles don't hold it, so they tie
  // and follow by name; the Desk itself was found by its name but is shown as Overview.
  expect(groups[0]!.results.map(({ title, owner }) => `${owner}: ${title}`)).toEqual([
    'Plan of the garden: planes.txt',
    'Plan of the garden: Beds',
    'Plan of the garden: Overview',
  ])
  expect(groups[0]!.results[1]!.snippet?.match).toBe('plañ')
  expect(partial).toBe(false)
  // Three results match, so a limit of 1 leaves one and sets `more`.
  expect((await query('plan', 1)).groups[0]).toMatchObject({ results: [{}], more: true })
  // Blank text returns before a store is asked.
  expect(await query('  ')).toEqual({ groups: [], partial: false })

  cloud.useSearch(async () => {
    throw new Error('Away')
  })
  // The failure doesn't reject the query: `partial` alone tells it from a search that found
  // nothing.
  expect(await query('plan')).toEqual({ groups: [], partial: true })
})
