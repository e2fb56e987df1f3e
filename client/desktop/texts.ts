/**
 * The few texts that the shell itself shows. They follow the page's language once the page has
 * told it, and the system's languages until then.
 */

import { defineMessages } from '@zarvo/basics/catalog'
import { type Locale, resolveLocale } from '@zarvo/basics/locale'

const shellMessages = defineMessages({
  'en-US': {
    unsavedTitle: 'Unsaved drafts',
    unsavedMessage:
      'Leave with unsaved changes to files in the folder tab? Changes not yet saved to their files are lost.',
    keepEditing: 'Keep editing',
    leaveWorkspace: 'Leave workspace',
    draftsBeforeUpdate: 'The update is installed once your drafts are saved.',
    pageFailed: (reason: string) => `Page could not load: ${reason}`,
    pageStopped: 'Page stopped unexpectedly. Reload to try again.',
    miniRecorder: 'Zarvo is recording. Open the meeting',
  },
  'pt-BR': {
    unsavedTitle: 'Rascunhos não salvos',
    unsavedMessage:
      'Sair com alterações não salvas em arquivos da aba da pasta? As alterações que ainda não foram salvas nos arquivos serão perdidas.',
    keepEditing: 'Continuar editando',
    leaveWorkspace: 'Sair do espaço de trabalho',
    draftsBeforeUpdate: 'A atualização será instalada quando seus rascunhos estiverem salvos.',
    pageFailed: (reason) => `Não foi possível carregar a página: ${reason}`,
    pageStopped: 'A página parou inesperadamente. Recarregue para tentar de novo.',
    miniRecorder: 'O Zarvo está gravando. Abrir a reunião',
  },
})

export type ShellTexts = ReturnType<typeof shellMessages>

const LONGEST_TAG = 64
let pageLocale: Locale | undefined

/** The texts of the current language, given how to ask for the system's own languages. */
export function shellText(systemLanguages: () => string[]): ShellTexts {
  return shellMessages(pageLocale ?? systemLanguages())
}

/** Takes the language that the page reports. */
export function setShellLocale(language: unknown): void {
  if (typeof language === 'string' && language.length <= LONGEST_TAG) {
    pageLocale = resolveLocale(language)
  }
}
