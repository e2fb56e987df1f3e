/*
 * Checks the preferences store against a real localStorage and a mocked list of device languages.
 * Each test opens a store on what the storage holds, changes it, and looks at the preferences, the
 * error text and the stored record. Opening again without an argument plays the next window, since
 * the storage is cleared only between tests.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { defaultClientPreferences, useClientPreferencesStore } from './index.ts'

const KEY = 'zarvo:client-preferences'

const languages = (...tags: string[]) =>
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(tags)

beforeEach(() => {
  localStorage.clear()
  languages('en-US')
})
afterEach(() => void vi.restoreAllMocks())

/** The store as a window has it that starts with this text in its storage. */
function open(stored?: unknown) {
  // Without an argument the storage stays as it is, so a store can read what an earlier one saved.
  if (stored !== undefined) localStorage.setItem(KEY, JSON.stringify(stored))
  // The store reads the storage once, in its setup; a fresh Pinia makes that setup run again.
  setActivePinia(createPinia())
  return useClientPreferencesStore()
}

describe('reading', () => {
  // Each row gives the stored value and the fields that survive; 'all' means every stored one.
  // Both ends of a range count: 180 is taken, 179 is not.
  test.each([
    ['a size as a number', { fontSize: 14 }, {}],
    ['a size as a text', { fontSize: '14' }, { fontSize: '14' }],
    ['widths out of range', { sidebarWidth: 179, mainbarWidth: 561 }, {}],
    ['widths at the bounds', { sidebarWidth: 180, mainbarWidth: 560 }, 'all'],
    ['good and bad fields', { sidebarOpen: false, language: 'fr-FR' }, { sidebarOpen: false }],
    ['no field of ours', { constructor: true }, {}],
    ['a list', ['14'], {}],
  ])('%s', (_case, stored, taken) => {
    const { preferences, error } = open(stored)
    expect(preferences).toEqual({
      ...defaultClientPreferences,
      ...(taken === 'all' ? stored : (taken as object)),
    })
    // A refused field falls back to its default silently; only a read that throws sets the error.
    expect(error).toBe('')
  })

  it('says that a broken record could not be read, until the person dismisses it', () => {
    // Written directly, because open() would turn the text into valid JSON.
    localStorage.setItem(KEY, '{')
    const store = open()
    expect(store.preferences).toEqual(defaultClientPreferences)
    expect(store.error).toContain('Defaults are in use.')
    // Only an empty text settles the error; any other is ignored.
    store.error = 'something else'
    expect(store.error).toContain('Defaults are in use.')
    store.error = ''
    expect(store.error).toBe('')
  })
})

describe('a change', () => {
  it('is saved whole, for the next window', () => {
    open({ sidebarOpen: false }).update({ language: 'pt-BR' })
    const next = open()
    expect(JSON.parse(localStorage.getItem(KEY)!)).toEqual(next.preferences)
    expect(next.preferences).toMatchObject({ sidebarOpen: false, language: 'pt-BR' })
    expect(next.locale).toBe('pt-BR')
  })

  it('does nothing when a value is out of range', () => {
    const store = open()
    // 600 is above the maximum of 560, and that one value also holds back the valid sidebarOpen.
    store.update({ sidebarWidth: 600, sidebarOpen: false })
    expect([store.preferences, localStorage.length]).toEqual([defaultClientPreferences, 0])
  })

  it('does not apply when it cannot be saved, and says so', () => {
    const store = open()
    vi.stubGlobal('localStorage', {
      setItem() {
        throw new DOMException('Full', 'QuotaExceededError')
      },
    })
    store.update({ sidebarOpen: false })
    expect(store.preferences.sidebarOpen).toBe(true)
    expect(store.error).toContain('Could not save client preferences.')
    vi.unstubAllGlobals()
    store.update({ sidebarOpen: false })
    expect(store.error).toBe('')
  })
})

test('the device chooses the language until the person does', () => {
  languages('pt-PT', 'en')
  const store = open()
  expect(store.locale).toBe('pt-BR')
  // The new list alone changes nothing: the store keeps its copy until the languagechange event.
  languages('fr-FR')
  window.dispatchEvent(new Event('languagechange'))
  expect(store.locale).toBe('en-US')
})

describe('an application’s own defaults', () => {
  it('apply to what the device has not saved', () => {
    const fresh = open()
    fresh.prefer({ fontSize: '16' })
    expect([fresh.preferences.fontSize, localStorage.length]).toEqual(['16', 0])

    // '12' is also the built-in default, yet it counts as saved because its key is in the record.
    const known = open({ fontSize: '12' })
    known.prefer({ fontSize: '16' })
    // '15' is not among the sizes, so the default stays at '16'.
    known.prefer({ fontSize: '15' as '16' })
    expect([known.preferences.fontSize, known.defaults.fontSize]).toEqual(['12', '16'])
  })
})
