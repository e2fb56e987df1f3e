import { expect, test } from 'vitest'
import { isFeminineWord, newItemLabel, newItemsLabel } from '../i18n/index.ts'
import { kitMessages, matchLocale, resolveLocale, type LocaleInput } from './index.ts'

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
])('%j reads in %s', (languages, locale) => {
  expect(resolveLocale(languages)).toBe(locale)
})

test('languages stay right when more are asked for than are remembered', () => {
  for (let index = 0; index < 100; index++) {
    expect(resolveLocale(`pt-x${index}`)).toBe('pt-BR')
  }
})

test('a match is spelled as it was offered', () => {
  expect(matchLocale('de', ['en', 'fr'])).toBeUndefined()
  expect(matchLocale('PT', ['pt-BR', 'pt-PT'])).toBe('pt-BR')
})

test.each([
  ['Reunião', 'Nova reunião'],
  ['Sistema', 'Novo sistema'],
  ['Gema', 'Nova gema'],
  ['Dia de folga', 'Novo dia de folga'],
  ['Startup', 'Nova startup'],
  ['Contato VIP', 'Novo Contato VIP'],
])('a new "%s" is "%s"', (label, phrase) => {
  expect(newItemLabel(label)).toBe(phrase)
})

test('the first of several labels decides the gender', () => {
  expect(newItemsLabel(['Tarefa', 'Projeto'])).toBe('Nova tarefa, projeto')
  expect(isFeminineWord('Algema-chave')).toBe(true)
})

test('phrases follow the grammar of each language', () => {
  const en = kitMessages('en')
  const pt = kitMessages('pt')
  expect([en.menu.menu('Actions'), pt.menu.menu('Actions')]).toEqual([
    'Actions menu',
    'Menu: Actions',
  ])
  expect([1, 2].map((count) => en.activityBadge('Inbox', count))).toEqual([
    'Inbox, 1 unread',
    'Inbox, 2 unread',
  ])
  expect([1, 2].map((count) => pt.activityBadge('Inbox', count))).toEqual([
    'Inbox, 1 não lida',
    'Inbox, 2 não lidas',
  ])
  expect([en.zoom.in('Canvas'), en.zoom.in('UI Editor'), pt.zoom.in('Canvas')]).toEqual([
    'Zoom canvas in',
    'Zoom UI Editor in',
    'Aumentar zoom (Canvas)',
  ])
  expect([en.visibleFields.hidden(0), pt.kanban.cards(0, '0')]).toEqual([
    '0 hidden fields',
    '0 cartões',
  ])
})
