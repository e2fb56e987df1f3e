/*
 * The chosen locale is module state, so order matters: an overlong tag and a non-string leave
 * 'pt-BR' in place.
 */
import { expect, test } from 'vitest'
import { setShellLocale, shellText } from './texts.ts'

test("the system's languages count until the page has told its own", () => {
  const title = () => shellText(() => ['en-US']).unsavedTitle
  expect(title()).toBe('Unsaved drafts')
  setShellLocale('pt-BR')
  setShellLocale('e'.repeat(65))
  setShellLocale({ locale: 'en-US' })
  expect(title()).toBe('Rascunhos não salvos')
})
