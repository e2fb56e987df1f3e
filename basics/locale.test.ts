/*
 * Runs language preferences through the resolver, and tries tag matching by itself with tags of
 * its own.
 */
import { expect, test } from 'vitest'
import { browserLanguages, type LocaleInput, matchLocale, resolveLocale } from './locale.ts'

test.each<[LocaleInput, string]>([
  ['pt', 'pt-BR'],
  ['pt_PT', 'pt-BR'],
  ['  PT-br ', 'pt-BR'],
  ['en-GB', 'en-US'],
  ['fr', 'en-US'],
  ['', 'en-US'],
  [[], 'en-US'],
  [undefined, 'en-US'],
  [['fr-FR', 'pt-BR', 'en-US'], 'pt-BR'],
  [['en-AU', 'pt-BR'], 'en-US'],
  [browserLanguages('fr-CH, pt;q=0.9, en;q=0.8, *;q=0.5'), 'pt-BR'],
  [browserLanguages(), 'en-US'],
])('%j reads in %s', (languages, locale) => {
  expect(resolveLocale(languages)).toBe(locale)
})

test('languages stay right when more are asked for than are remembered', () => {
  // 100 different keys go past the 64 that the memo holds, so the later ones are answered without
  // being stored.
  for (let index = 0; index < 100; index++) {
    expect(resolveLocale(`pt-x${index}`)).toBe('pt-BR')
  }
})

test('a match is spelled as it was offered', () => {
  expect(matchLocale('de', ['en', 'fr'])).toBeUndefined()
  // No offered tag equals 'pt', so the first one with that base language wins.
  expect(matchLocale('PT', ['pt-BR', 'pt-PT'])).toBe('pt-BR')
})
