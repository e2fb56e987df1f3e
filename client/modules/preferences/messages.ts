/*
 * Holds the texts for preferences in two languages, as two trees with the same keys. Plain entries
 * are strings; those that depend on a value are functions that build the sentence, and both
 * languages take the same arguments in the same order.
 */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Adds the unit itself, so the size comes bare: '14' gives '14 px', while '14px' would give '14px
 * px'.
 */
const pixels = (size: string) => `${size} px`

export const preferencesMessages = defineMessages({
  'en-US': {
    readFailed: 'Could not read client preferences. Defaults are in use.',
    saveFailed: 'Could not save client preferences. Check available profile storage and try again.',
    appearance: {
      textSize: 'Interface text size',
      textSizeDescription: 'Text size for shared controls and settings.',
      // The caller decides which size is the default: '14' with true gives '14 px (default)', with
      // false '14 px'.
      textSizeOption: (size: string, isDefault: boolean) =>
        isDefault ? `${pixels(size)} (default)` : pixels(size),
      language: 'Language',
      languageDescription: 'The language of Zarvo’s interface and of plugins that support it.',
      systemLanguage: (name: string) => `System default (${name})`,
      note: 'Changes apply immediately and are saved in this profile.',
    },
  },
  'pt-BR': {
    readFailed: 'Não foi possível ler as preferências. Os valores padrão estão em uso.',
    saveFailed:
      'Não foi possível salvar as preferências. Verifique o espaço disponível para o perfil e tente de novo.',
    appearance: {
      textSize: 'Tamanho do texto da interface',
      textSizeDescription: 'Tamanho do texto dos controles e das configurações.',
      textSizeOption: (size: string, isDefault: boolean) =>
        isDefault ? `${pixels(size)} (padrão)` : pixels(size),
      language: 'Idioma',
      languageDescription: 'O idioma da interface do Zarvo e dos plugins que o oferecem.',
      // The name is inserted as passed, not translated here.
      systemLanguage: (name: string) => `Padrão do sistema (${name})`,
      note: 'As alterações valem na hora e ficam salvas neste perfil.',
    },
  },
})
