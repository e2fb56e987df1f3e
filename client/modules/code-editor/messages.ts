/*
 * Holds the words of the editor's status bar in two languages, under the same keys, with functions
 * where numbers go in.
 */
import { defineMessages } from '@zarvo/ui/messages'

export const codeEditorMessages = defineMessages({
  'en-US': {
    // Numbers are shown as they come, so the caller counts from 1.
    cursor: (line: number, column: number) => `Ln ${line}, Col ${column}`,
    // Zero takes the plural: "0 problems".
    problems: (count: number) => (count === 1 ? '1 problem' : `${count} problems`),
    readOnly: 'Read-only',
    suggestions: 'Ctrl+Space suggestions',
    definition: 'F12 definition',
    languageUnavailable: 'Language service unavailable.',
    noDefinition: 'No definition in this project.',
  },
  'pt-BR': {
    cursor: (line: number, column: number) => `Lin ${line}, Col ${column}`,
    // Here too zero takes the plural: "0 problemas".
    problems: (count: number) => (count === 1 ? '1 problema' : `${count} problemas`),
    readOnly: 'Somente leitura',
    suggestions: 'Ctrl+Espaço sugestões',
    definition: 'F12 definição',
    languageUnavailable: 'Serviço de linguagem indisponível.',
    noDefinition: 'Nenhuma definição neste projeto.',
  },
})
