/*
 * Checks the pickers' logic without a browser page: moves in the grid, emoji and icon search, and
 * icon lookup. The emoji data and the icon lookup start empty and keep what they load for the
 * whole module, so the tests that expect an empty first answer must be the first to ask.
 */
import { describe, expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { emojiCategories, emojiName, searchEmojiCategories } from './emoji.ts'
import { gridNeighbor } from './grid.ts'
import { searchTablerIcons } from './icon-search.ts'
import { SUGGESTED_ICONS } from './suggested-icons.ts'
import { loadTablerFilled, tablerIcon, tablerIcons } from './tabler.ts'

describe('gridNeighbor', () => {
  // Sections of 12, 4 and 20 cells in nine columns: rows of 9 + 3, 4, and 9 + 9 + 2.
  const sizes = [12, 4, 20]
  // The sections start at cells 0, 12 and 16. From 11, the third column of its row, down gives 12
  // + min(2, 3) = 14. From 15, the fourth column, up aims at 9 + 3 = 12 in the first section,
  // which ends at 11, so it stops there.
  it.each([
    { from: 2, direction: 1, to: 11, why: 'straight down' },
    { from: 8, direction: 1, to: 11, why: 'down into a shorter last row' },
    { from: 11, direction: 1, to: 14, why: 'down into the next section' },
    { from: 15, direction: 1, to: 19, why: 'down from a one-row section' },
    { from: 34, direction: 1, to: undefined, why: 'nothing below the last row' },
    { from: 19, direction: -1, to: 15, why: 'up into a section of one row' },
    { from: 15, direction: -1, to: 11, why: 'up into a shorter last row' },
    { from: 3, direction: -1, to: undefined, why: 'nothing above the first row' },
  ] as const)('$why', ({ from, direction, to }) => {
    expect(gridNeighbor(sizes, from, direction, 9)).toBe(to)
  })

  it('lands on the last cell of a following section that is too short', () => {
    // Column 8 is cut to the last of four cells: 9 + min(8, 3) = 12.
    expect(gridNeighbor([9, 4], 8, 1, 9)).toBe(12)
  })
})

describe('emoji search', () => {
  it('answers nothing until the data is here, then finds emoji by word, character and emoji', async () => {
    expect(emojiCategories()).toEqual([])
    await vi.waitFor(() => expect(emojiCategories()).toHaveLength(9))

    const found = (query: string) =>
      searchEmojiCategories(query).flatMap(({ emoji }) => emoji.map((entry) => entry.emoji))
    expect(found(' Héart RED')).toContain('❤️')
    // `#` holds no letter or digit, so it has to be matched as a character, not as a word.
    expect(found('#')).toEqual(['#️⃣'])
    expect(found('❤')).toContain('❤️')
    expect(found('❤️')).toContain('❤️')
    expect(found('no such thing')).toEqual([])
    // `toBe` asks for the very same array, not an equal copy.
    expect(searchEmojiCategories('  ')).toBe(emojiCategories())
    expect(emojiName('❤')).toBe('red heart')
  })
})

describe('icon search', () => {
  it('ranks the very name, then names, then tags, shorter names first', async () => {
    const found = await searchTablerIcons('Héart')
    expect(found[0]).toBe('heart')
    // At least two names that begin with the query come first. The check also fails when no other
    // name follows, since `findIndex` then gives -1.
    expect(found.findIndex((name) => !name.startsWith('heart'))).toBeGreaterThan(1)
    expect(await searchTablerIcons('arrow left')).toContain('square-arrow-left')
    // `home` does not contain the word, so only its tags can lead here.
    expect(await searchTablerIcons('house')).toContain('home')
    expect(await searchTablerIcons('no such thing')).toEqual([])
  })

  it('lists every icon for a query without words', async () => {
    const { names } = await loadTablerFilled()
    expect(await searchTablerIcons(' -?- ')).toEqual(names)
    expect(SUGGESTED_ICONS.filter((name) => !names.includes(name))).toEqual([])
  })
})

describe('icon lookup', () => {
  it('answers nothing while the data load and draws again when they arrive', async () => {
    // This name needs both loads in turn: the filled forms arrive, the computed value runs again,
    // and only then are the outlines requested.
    const outlineOnly = computed(() => tablerIcon('user-key'))
    const unknown = computed(() => tablerIcon('no-such-icon'))
    expect(outlineOnly.value).toBeUndefined()
    expect(unknown.value).toBeUndefined()
    await vi.waitFor(() => expect(outlineOnly.value?.filled).toBe(false))
    // Null means that both parts are here and neither has the name; undefined means still loading.
    expect(unknown.value).toBeNull()
    expect(tablerIcon('home')).toMatchObject({ filled: true })
    expect(tablerIcon('home')).toBe(tablerIcon('home'))
  })

  it('answers plugin pages with every name they asked for', async () => {
    expect(await tablerIcons(['home', 'user-key', 'no-such-icon'])).toMatchObject({
      home: { filled: true },
      'user-key': { filled: false },
      'no-such-icon': null,
    })
  })
})
