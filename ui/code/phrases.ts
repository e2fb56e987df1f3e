/** What the editor component says by itself, such as in its search panel: in English all in small letters. */
import { EditorState, type Extension } from '@codemirror/state'
import { resolveLocale, type Locale, type LocaleInput } from '../messages/index.ts'

/**
 * The keys are the texts that CodeMirror itself looks up, so they must match letter for letter,
 * capitals included: Replace and replace are two entries. A text without an entry is shown as it
 * is, which is why the English table can be shorter. A $ stands for a value that is filled in
 * later: with 3 replacements the Portuguese table gives "3 resultados substituídos".
 */
const PHRASES: Readonly<Record<Locale, Record<string, string>>> = {
  'en-US': {
    next: 'Next',
    previous: 'Previous',
    all: 'Select all',
    'match case': 'Match case',
    regexp: 'Regular expression',
    'by word': 'Whole word',
    replace: 'Replace',
    'replace all': 'Replace all',
    go: 'Go',
    close: 'Close',
  },
  'pt-BR': {
    Find: 'Localizar',
    Replace: 'Substituir',
    next: 'Próximo',
    previous: 'Anterior',
    all: 'Selecionar todos',
    'match case': 'Diferenciar maiúsculas',
    regexp: 'Expressão regular',
    'by word': 'Palavra inteira',
    replace: 'Substituir',
    'replace all': 'Substituir tudo',
    'replaced $ matches': '$ resultados substituídos',
    'replaced match on line $': 'resultado substituído na linha $',
    'current match': 'resultado atual',
    'on line': 'na linha',
    'Go to line': 'Ir para a linha',
    go: 'Ir',
    close: 'Fechar',
    Diagnostics: 'Problemas',
    'No diagnostics': 'Nenhum problema',
    Completions: 'Sugestões',
    'folded code': 'código recolhido',
    unfold: 'expandir',
    to: 'até',
    'Selection deleted': 'Seleção excluída',
    'Control character': 'Caractere de controle',
  },
}

/**
 * The table is chosen when the extension is made, so an editor that is open during a change of
 * language needs a new extension.
 */
export function codeEditorPhrases(locale: LocaleInput): Extension {
  return EditorState.phrases.of(PHRASES[resolveLocale(locale)])
}
