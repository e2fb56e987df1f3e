/** What the editor component says by itself, such as in its search panel. It speaks English unless told. */
import { EditorState, type Extension } from '@codemirror/state'
import { resolveLocale, type Locale, type LocaleInput } from '../messages/index.ts'

const PHRASES: Readonly<Record<Locale, Record<string, string>>> = {
  'en-US': {},
  'pt-BR': {
    Find: 'Localizar',
    Replace: 'Substituir',
    next: 'próximo',
    previous: 'anterior',
    all: 'todos',
    'match case': 'diferenciar maiúsculas',
    regexp: 'expressão regular',
    'by word': 'palavra inteira',
    replace: 'substituir',
    'replace all': 'substituir tudo',
    'replaced $ matches': '$ resultados substituídos',
    'replaced match on line $': 'resultado substituído na linha $',
    'current match': 'resultado atual',
    'on line': 'na linha',
    'Go to line': 'Ir para a linha',
    go: 'ir',
    close: 'fechar',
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

export function codeEditorPhrases(locale: LocaleInput): Extension {
  return EditorState.phrases.of(PHRASES[resolveLocale(locale)])
}
