/*
 * Holds the texts about the color theme in English and Brazilian Portuguese, with the same keys in
 * both.
 */
import { defineMessages } from '@zarvo/ui/messages'

export const themesMessages = defineMessages({
  'en-US': {
    source: 'Theme',
    label: 'Color theme',
    own: 'Zarvo Light',
    failed: 'Could not change the theme.',
  },
  'pt-BR': {
    source: 'Tema',
    label: 'Tema de cores',
    own: 'Zarvo claro',
    failed: 'Não foi possível mudar o tema.',
  },
})
