/**
 * The few texts that the shell itself shows. They follow the page's language once the page has
 * told it, and the system's languages until then.
 */

const enUS = {
  unsavedTitle: 'Unsaved drafts',
  unsavedMessage:
    'Leave with unsaved changes to files in the folder tab? Changes not yet saved to their files are lost.',
  keepEditing: 'Keep editing',
  leaveWorkspace: 'Leave workspace',
  draftsBeforeUpdate: 'The update is installed once your drafts are saved.',
  pageFailed: (reason: string) => `Page could not load: ${reason}`,
  pageStopped: 'Page stopped unexpectedly. Reload to try again.',
  miniRecorder: 'Zarvo is recording. Open the meeting',
}

export type ShellTexts = typeof enUS

const ptBR: ShellTexts = {
  unsavedTitle: 'Rascunhos não salvos',
  unsavedMessage:
    'Sair com alterações não salvas em arquivos da aba da pasta? As alterações que ainda não foram salvas nos arquivos serão perdidas.',
  keepEditing: 'Continuar editando',
  leaveWorkspace: 'Sair do espaço de trabalho',
  draftsBeforeUpdate: 'A atualização será instalada quando seus rascunhos estiverem salvos.',
  pageFailed: (reason) => `Não foi possível carregar a página: ${reason}`,
  pageStopped: 'A página parou inesperadamente. Recarregue para tentar de novo.',
  miniRecorder: 'O Zarvo está gravando. Abrir a reunião',
}

export const shellTexts = { 'en-US': enUS, 'pt-BR': ptBR }
export type ShellLocale = keyof typeof shellTexts

const LOCALES: ShellLocale[] = ['en-US', 'pt-BR']
const MOST_RESOLVED = 64
const LONGEST_TAG = 64

const resolved = new Map<string, ShellLocale>()
let pageLocale: ShellLocale | undefined

/** The texts of the current language, given how to ask for the system's own languages. */
export function shellText(systemLanguages: () => string[]): ShellTexts {
  return shellTexts[pageLocale ?? resolveShellLocale(systemLanguages())]
}

/** Takes the language that the page reports. */
export function setShellLocale(language: unknown): void {
  if (typeof language === 'string' && language.length <= LONGEST_TAG) {
    pageLocale = resolveShellLocale(language)
  }
}

export function resolveShellLocale(request: string | readonly string[] = []): ShellLocale {
  const tags = [request].flat()
  const key = tags.join(',')
  const known = resolved.get(key)
  if (known) return known
  const locale = bestLocale(tags)
  if (resolved.size < MOST_RESOLVED) resolved.set(key, locale)
  return locale
}

/** The first tag that matches a locale, whole or by its language alone, decides. */
function bestLocale(tags: readonly string[]): ShellLocale {
  for (const tag of tags) {
    const wanted = tag.trim().replaceAll('_', '-').toLowerCase()
    if (!wanted) continue
    const locale =
      LOCALES.find((candidate) => candidate.toLowerCase() === wanted) ??
      LOCALES.find((candidate) => language(candidate) === language(wanted))
    if (locale) return locale
  }
  return 'en-US'
}

function language(tag: string): string | undefined {
  return tag.toLowerCase().split('-')[0]
}
