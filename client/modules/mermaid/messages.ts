/*
 * Gives the diagram's one text in English and Brazilian Portuguese under the same key.
 */
import { defineMessages } from '@zarvo/ui/messages'

export const mermaidMessages = defineMessages({
  'en-US': { diagram: 'Diagram' },
  'pt-BR': { diagram: 'Diagrama' },
})
