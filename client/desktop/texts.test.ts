import { expect, test } from 'vitest'
import { resolveShellLocale, setShellLocale, shellText } from './texts.ts'

test.each([
  ['pt_br', 'pt-BR'],
  [' PT-br ', 'pt-BR'],
  ['pt-PT', 'pt-BR'],
  [['fr-FR', 'pt-PT', 'en-GB'], 'pt-BR'],
  [['en-GB', 'pt-BR'], 'en-US'],
  ['fr-FR', 'en-US'],
  [[], 'en-US'],
])('%j is answered in %s', (languages, locale) => {
  expect(resolveShellLocale(languages)).toBe(locale)
})

test("the system's languages count until the page has told its own", () => {
  const title = () => shellText(() => ['en-US']).unsavedTitle
  expect(title()).toBe('Unsaved drafts')
  setShellLocale('pt-BR')
  setShellLocale('e'.repeat(65))
  setShellLocale({ locale: 'en-US' })
  expect(title()).toBe('Rascunhos não salvos')
})
