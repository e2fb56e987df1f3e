/** Marks what does not parse, after a pause in typing. */
import { ensureSyntaxTree, syntaxTree } from '@codemirror/language'
import { linter, type Diagnostic } from '@codemirror/lint'
import type { Extension } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { Tree } from '@lezer/common'
import { parse, printParseErrorCode, type ParseError } from 'jsonc-parser'
import type { LocaleInput } from '../messages/index.ts'
import { codeMessages } from './messages.ts'

const MOST_DIAGNOSTICS = 100
/** How long the page may wait for one slice of parsing, in milliseconds. */
const SLICE = 25

/** The places where a parser found something that it did not expect. */
export function syntaxDiagnostics(tree: Tree, language: string, locale: LocaleInput): Diagnostic[] {
  const message = codeMessages(locale).invalidSyntax
  const source = language.toUpperCase()
  const found: Diagnostic[] = []
  tree.iterate({
    enter: ({ type, from, to }) => {
      if (found.length === MOST_DIAGNOSTICS) return false
      if (type.isError) found.push({ from, to, severity: 'error', message, source })
      return undefined
    },
  })
  return found
}

export function syntaxLinter(language: string, locale: LocaleInput): Extension {
  return linter(async (view) => syntaxDiagnostics(await wholeTree(view), language, locale), {
    delay: 500,
  })
}

/** Editors parse little more than they show; the rest follows here, in slices. */
async function wholeTree(view: EditorView): Promise<Tree> {
  const { state } = view
  for (;;) {
    const tree = ensureSyntaxTree(state, state.doc.length, SLICE)
    // An answer about a text that has changed since is thrown away by the editor.
    if (tree || view.state.doc !== state.doc) return tree ?? syntaxTree(state)
    await new Promise((resolve) => setTimeout(resolve))
  }
}

/** With comments, trailing commas are allowed too. */
export function jsonDiagnostics(text: string, comments: boolean): Diagnostic[] {
  const errors: ParseError[] = []
  parse(text, errors, { allowTrailingComma: comments, disallowComments: !comments })
  return errors.map(({ error, offset, length }) => ({
    from: offset,
    to: offset + length,
    severity: 'error',
    message: printParseErrorCode(error).replaceAll(/([a-z])([A-Z])/g, '$1 $2'),
    source: comments ? 'JSONC' : 'JSON',
  }))
}

export function jsonLinter(comments: boolean): Extension {
  return linter((view) => jsonDiagnostics(view.state.doc.toString(), comments), { delay: 400 })
}
