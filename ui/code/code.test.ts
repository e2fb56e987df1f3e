/*
 * Checks the linters as plain functions on text and trees, and the language support through an
 * editor state, so no editor view is needed.
 */
import { yamlLanguage } from '@codemirror/lang-yaml'
import { ensureSyntaxTree } from '@codemirror/language'
import { EditorState } from '@codemirror/state'
import { expect, test } from 'vitest'
import { codeLanguageSupport } from './index.ts'
import { jsonDiagnostics, syntaxDiagnostics } from './linters.ts'

test('comments and trailing commas are for JSON with comments', () => {
  const text = '{ "a": [1, 2,], /* b */ }'
  // Splitting the words of the parser's error code turns InvalidCommentToken into the message
  // expected below. The trailing comma is an error of its own in strict JSON, so the test looks
  // for one finding among several.
  expect(jsonDiagnostics(text, true)).toEqual([])
  expect(
    jsonDiagnostics(text, false).map(({ message, source }) => [source, message]),
  ).toContainEqual(['JSON', 'Invalid Comment Token'])
})

test('a broken document gets 100 marks at most, in the language of the interface', () => {
  const tree = yamlLanguage.parser.parse('a: "b" c\n'.repeat(500))
  const found = syntaxDiagnostics(tree, 'yaml', 'pt')
  expect(found).toHaveLength(100)
  expect(found[0]).toMatchObject({ source: 'YAML', message: 'Sintaxe inesperada ou incompleta.' })
})

// The fence word is looked up as it is written, so TS in capitals finds no language.
test.each([
  ['ts', true],
  ['TS', false],
  ['sql', false],
])('a Markdown block marked %s is code: %s', (info, isCode) => {
  const doc = `\`\`\`${info}\nconst a: number = 1\n\`\`\``
  const opened = EditorState.create({ doc, extensions: codeLanguageSupport('markdown', 'en') })
  // An editor reads what it can in some milliseconds and the rest when it is idle; here all at once.
  ensureSyntaxTree(opened, doc.length, Infinity)
  // The parse above does not change the tree that the state already holds; an empty transaction
  // yields a state that has the finished one.
  const { state } = opened.update({})
  // Position 12 lies inside the code in each row: after the fence, code starts at 6 for a word of
  // two letters and at 7 for sql. Line comments with // exist there only if the block was parsed
  // as TypeScript.
  const [comments] = state.languageDataAt<{ line?: string }>('commentTokens', 12)
  expect(comments?.line === '//').toBe(isCode)
})

test('a key without support has no extensions', () => {
  expect(codeLanguageSupport('text', 'en')).toEqual([])
})
