import { defineMessages } from '@zarvo/ui/messages'

export const codeEditorMessages = defineMessages({
  'en-US': {
    cursor: (line: number, column: number) => `Ln ${line}, Col ${column}`,
    problems: (count: number) => (count === 1 ? '1 problem' : `${count} problems`),
    readOnly: 'Read-only',
    suggestions: 'Ctrl+Space suggestions',
  },
  'pt-BR': {
    cursor: (line: number, column: number) => `Lin ${line}, Col ${column}`,
    problems: (count: number) => (count === 1 ? '1 problema' : `${count} problemas`),
    readOnly: 'Somente leitura',
    suggestions: 'Ctrl+Espaço sugestões',
  },
})
