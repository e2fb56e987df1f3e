/*
 * Holds the one sentence that syntaxDiagnostics puts on each of its marks, in both languages.
 */
import { defineMessages } from '../messages/index.ts'

export const codeMessages = defineMessages({
  'en-US': { invalidSyntax: 'Unexpected or incomplete syntax.' },
  'pt-BR': { invalidSyntax: 'Sintaxe inesperada ou incompleta.' },
})
