/** Languages by the names of files, for all that the interface has no support of its own for. */
import { LanguageDescription } from '@codemirror/language'
import { languages } from '@codemirror/language-data'

/** Only a description, whose support has to be loaded; nothing when no language claims the name. */
export function sourceLanguage(file: string): LanguageDescription | null {
  return LanguageDescription.matchFilename(languages, file.split(/[\\/]/).at(-1) ?? '')
}
