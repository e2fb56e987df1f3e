/*
 * Checks the wording that depends on grammar: the gender and capitals of Portuguese labels for new
 * items, and the kit's phrases in English and Portuguese.
 */
import { expect, test } from 'vitest'
import { isFeminineWord, newItemLabel, newItemsLabel } from '../i18n/index.ts'
import { kitMessages } from './index.ts'

// The last letter isn't enough: 'Sistema' is masculine, while 'Gema' and 'Startup' are feminine.
// The first word decides in 'Dia de folga', and 'Contato VIP' keeps its capital where the others
// lose it.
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
  // The short codes 'en' and 'pt' find the catalogs kept under 'en-US' and 'pt-BR'.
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
  // Zero takes the plural in both languages.
  expect([en.visibleFields.hidden(0), pt.kanban.cards(0, '0')]).toEqual([
    '0 hidden fields',
    '0 cartões',
  ])
})
