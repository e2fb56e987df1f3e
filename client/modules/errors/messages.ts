/*
 * Holds the fallback text for failures that bring no message themselves.
 */
import { defineMessages } from '@zarvo/ui/messages'

export const errorsMessages = defineMessages({
  'en-US': { failed: 'Something went wrong.' },
  'pt-BR': { failed: 'Algo deu errado.' },
})
