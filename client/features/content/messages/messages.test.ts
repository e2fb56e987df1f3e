/*
 * Checks how the content texts of both languages follow a count or the gender of a kind, by
 * calling the message functions with fixed arguments and comparing the finished sentences. Both
 * locales are resolved once, when the module loads, and the tests only read them.
 */
import { expect, test } from 'vitest'
import { contentMessages } from './index.ts'

const english = contentMessages('en-US')
const portuguese = contentMessages('pt-BR')

test.each([
  [english.saveStatus.label(1, '1'), '1 change not saved'],
  [english.saveStatus.label(1200, '1,200'), '1,200 changes not saved'],
  [english.navigation.notUploaded('a.txt', 'Full.', 0), '“a.txt” wasn’t added: Full.'],
  [
    english.navigation.notUploaded('a.txt', 'Full.', 1),
    '“a.txt” wasn’t added: Full. 1 other file wasn’t added either.',
  ],
  [
    english.navigation.notUploaded('a.txt', 'Full.', 7),
    '“a.txt” wasn’t added: Full. 7 other files weren’t added either.',
  ],
  [english.tree.selected(1), '1 selected'],
  [portuguese.tree.selected(1), '1 selecionado'],
  [portuguese.tree.selected(2), '2 selecionados'],
])('counts agree with their nouns: %s', (text, expected) => {
  expect(text).toBe(expected)
})

// Each pattern ties the participle to the later pronoun, so a text that mixes excluída with a ele
// fails.
test('Portuguese texts agree with the gender of what they are about', () => {
  const { deleteResource, deleteTitle, resourceOptions } = portuguese.tree
  expect(deleteResource('page')).toMatch(/^será excluída\..* se referem a ela /)
  expect(deleteResource('web-link')).toMatch(/^será excluído\..* se referem a ele /)
  expect(deleteTitle('work-view')).toBe('Excluir visualização')
  expect(resourceOptions('file', 'a.txt')).toBe('Opções do arquivo a.txt')
})
