/** The texts of the window's own frame. */
import { defineMessages } from '@zarvo/ui/messages'

export const shellMessages = defineMessages({
  'en-US': {
    starting: 'Starting Zarvo…',
    preparing: 'Getting your content ready…',
    errors: 'Errors',
  },
  'pt-BR': {
    starting: 'Iniciando o Zarvo…',
    preparing: 'Preparando seu conteúdo…',
    errors: 'Erros',
  },
})
