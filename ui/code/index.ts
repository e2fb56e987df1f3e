export { codeLanguageSupport } from './languages.ts'
export { jsonLinter } from './linters.ts'
export { codeMessages } from './messages.ts'
export { codeEditorTheme } from './theme.ts'
