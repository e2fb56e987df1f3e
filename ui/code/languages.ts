/** Highlighting and checks by language key, the same keys that file editors derive from file names. */
import { css, cssLanguage } from '@codemirror/lang-css'
import { html, htmlLanguage } from '@codemirror/lang-html'
import { javascript, javascriptLanguage, typescriptLanguage } from '@codemirror/lang-javascript'
import { json, jsonLanguage } from '@codemirror/lang-json'
import { markdown } from '@codemirror/lang-markdown'
import { vue } from '@codemirror/lang-vue'
import { yaml } from '@codemirror/lang-yaml'
import { StreamLanguage, type Language, type StreamParser } from '@codemirror/language'
import { sCSS } from '@codemirror/legacy-modes/mode/css'
import { diff } from '@codemirror/legacy-modes/mode/diff'
import { json as jsonMode } from '@codemirror/legacy-modes/mode/javascript'
import type { Extension } from '@codemirror/state'
import { tags } from '@lezer/highlight'
import { svelte } from '@replit/codemirror-lang-svelte'
import type { LocaleInput } from '../messages/index.ts'
import { jsonLinter, syntaxLinter } from './linters.ts'

/**
 * A mode without a grammar of its own. Some call a property a string too, which would decide its
 * colour; here it is a property name and nothing else.
 */
const streamed = (mode: StreamParser<unknown>) =>
  StreamLanguage.define({
    ...mode,
    token: (stream, state) => {
      const token = mode.token(stream, state)
      return token?.includes('property') ? 'property' : token
    },
    tokenTable: { property: tags.propertyName },
  })

const scss = streamed(sCSS)
const jsonWithComments = streamed(jsonMode)
const unifiedDiff = StreamLanguage.define(diff)

/** The languages of fenced blocks in Markdown, by the words that open a fence. */
const FENCED = new Map<string, Language>([
  ['ts', typescriptLanguage],
  ['typescript', typescriptLanguage],
  ['js', javascriptLanguage],
  ['javascript', javascriptLanguage],
  ['json', jsonLanguage],
  ['html', htmlLanguage],
  ['css', cssLanguage],
])

/** The editor extensions for a language key; none for a key that has no support. */
export function codeLanguageSupport(language: string, locale: LocaleInput): Extension[] {
  switch (language) {
    case 'vue':
      return [vue()]
    case 'svelte':
      return [svelte()]
    case 'typescript':
      return [javascript({ typescript: true })]
    case 'tsx':
      return [javascript({ typescript: true, jsx: true })]
    case 'javascript':
      return [javascript()]
    case 'jsx':
      return [javascript({ jsx: true })]
    case 'html':
      return [html(), syntaxLinter(language, locale)]
    case 'css':
      return [css(), syntaxLinter(language, locale)]
    case 'scss':
      return [scss]
    case 'json':
      return [json(), jsonLinter(false)]
    case 'jsonc':
      return [jsonWithComments, jsonLinter(true)]
    case 'markdown':
      return [markdown({ codeLanguages: (info) => FENCED.get(info) ?? null })]
    case 'yaml':
      return [yaml(), syntaxLinter(language, locale)]
    case 'diff':
      return [unifiedDiff]
    default:
      return []
  }
}
