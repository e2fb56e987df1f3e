/**
 * The page of `bench/typing.ts`: a long document and a long file, as people edit them and in the bare
 * frameworks.
 */
import { defaultKeymap, history } from '@codemirror/commands'
import { defaultHighlightStyle, syntaxHighlighting } from '@codemirror/language'
import { EditorState } from '@codemirror/state'
import { EditorView, keymap } from '@codemirror/view'
import { applyTextDiff } from '@zarvo/content-domain/shared-text'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { CodeEditor, MarkdownFileEditor } from '@zarvo/modules/code-editor'
import { codeLanguageSupport } from '@zarvo/ui/code'
import { DocumentComposer } from '@zarvo/ui/document'
import '@zarvo/ui/theme/index.css'
import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { registerRichText } from '@lexical/rich-text'
import { $createParagraphNode, $createTextNode, $getRoot, createEditor } from 'lexical'
import { createApp, h, ref } from 'vue'
import { Awareness } from 'y-protocols/awareness'
import { Doc, encodeStateAsUpdate, UndoManager } from 'yjs'

/**
 * Prepares a long document and a long source text while it loads, then shows a single editor,
 * chosen by the fragment of the address. The bare entries set up Lexical or CodeMirror directly,
 * while the others mount components with Vue. `bodyEditorState` and `shared` hold the same
 * paragraphs in two forms, so that the document editors start from equal content.
 */
const PARAGRAPHS = 5000
const SENTENCE = 'The quick brown fox jumps over the lazy dog, and the dog lets it. '

const text = createEditor({ nodes: DOCUMENT_NODES })
const shared = new Doc()
// The binding comes before the paragraphs are added, so that they reach `shared` as well.
bindPageEditor(text, shared)
// With `discrete` Lexical commits at once. Otherwise the update would wait for a microtask, and
// the state read below would still lack the paragraphs.
text.update(
  () => {
    for (let index = 0; index < PARAGRAPHS; index += 1) {
      // Lengths go round from one to three sentences: paragraph 4 has 1 + 4 % 3 = 2.
      const words = $createTextNode(`${index} ${SENTENCE.repeat(1 + (index % 3))}`)
      $getRoot().append($createParagraphNode().append(words))
    }
  },
  { discrete: true },
)
const bodyEditorState = JSON.stringify(text.getEditorState())

/**
 * Each function takes four lines and the join adds an empty one, which makes five lines for each.
 */
const FUNCTIONS = 10_000
/** 50,000 lines, and a little less than a text that can still be edited together. */
const source = Array.from(
  { length: FUNCTIONS },
  (_, index) =>
    `function total${index}(a, b) {\r\n  const sum = a + b\r\n  return sum * 2\r\n}\r\n`,
).join('\r\n')

/**
 * An edit goes into `code` and comes back to the editor as a property, as in a real parent.
 * `props` is spread last, so a caller can replace what stands before it, as the shared source does
 * with `code`.
 */
function showSource(root: HTMLElement, props: object): void {
  root.style.height = '100vh'
  const code = ref(source)
  const edit = (text: string) => (code.value = text)
  createApp(() =>
    h(CodeEditor, {
      code: code.value,
      language: 'javascript',
      readOnly: false,
      'onUpdate:code': edit,
      ...props,
    }),
  ).mount(root)
}

/** Half a megabyte of what people write in Markdown files, or `share` of that. */
const markdown = (share: number) =>
  Array.from({ length: Math.round(1200 * share) }, (_, index) =>
    [
      `## Part ${index}`,
      `${SENTENCE.repeat(3)}See [the *next* part](#part-${index + 1}).`,
      `- first with \`code\`\n- second\n  - inside\n- [ ] to do`,
      index % 5 ? `> ${SENTENCE}` : `| name | sum |\n| --- | --- |\n| one | ${index} |`,
      index % 7 ? SENTENCE : `\`\`\`js\nconst part = ${index}\nshow(part)\n\`\`\``,
    ].join('\n\n'),
  ).join('\n\n')

/**
 * The shared text is the source of truth here: an edit is applied to it as a difference, and its
 * observer then renews `code`. The `edit` given to applyTextDiff must stay the same as the origin
 * in `trackedOrigins`, on which undo depends.
 */
function showMarkdown(root: HTMLElement, text: string, mode: 'live' | 'source'): void {
  root.style.height = '100vh'
  const doc = new Doc()
  const shared = doc.getText('text')
  shared.insert(0, text)
  const collaboration = {
    text: shared,
    awareness: new Awareness(doc),
    undoManager: new UndoManager(shared, { trackedOrigins: new Set(['edit']) }),
  }
  const code = ref(text)
  shared.observe(() => (code.value = shared.toString()))
  const props = { label: 'Text', file: 'text.md', readOnly: false, mode, collaboration }
  createApp(() =>
    h(MarkdownFileEditor, {
      ...props,
      code: code.value,
      'onUpdate:code': (next: string) => {
        applyTextDiff(shared, next, 'edit')
      },
    }),
  ).mount(root)
}

const pages = {
  bare(root: HTMLElement) {
    root.contentEditable = 'true'
    const editor = createEditor({ nodes: DOCUMENT_NODES })
    editor.setRootElement(root)
    registerRichText(editor)
    registerHistory(editor, createEmptyHistoryState(), 300)
    // The state is parsed by the editor that shows it, which must know each type of node in it;
    // hence the same DOCUMENT_NODES as above.
    editor.setEditorState(editor.parseEditorState(bodyEditorState))
  },
  document(root: HTMLElement) {
    // What the composer emits is handed back to it as its new value, so each change makes the full
    // round through Vue.
    const model = ref({ body: '', bodyEditorState })
    createApp(() =>
      h(DocumentComposer, {
        modelValue: model.value,
        mentions: [],
        'onUpdate:modelValue': (content: typeof model.value) => (model.value = content),
      }),
    ).mount(root)
  },
  shared(root: HTMLElement) {
    const doc = new Doc()
    const presence = { awareness: new Awareness(doc), name: 'Somebody', color: '#0e7f72' }
    // This `shared` is the Doc filled at the top, since a method's name is not in scope in its own
    // body. The page's own Doc starts empty and gets the content through `initial`.
    const collaboration = { doc, initial: encodeStateAsUpdate(shared), presence }
    const modelValue = { body: '', bodyEditorState: '' }
    createApp(() => h(DocumentComposer, { modelValue, mentions: [], collaboration })).mount(root)
  },
  'bare source'(root: HTMLElement) {
    root.style.height = '100vh'
    // With a fixed height the editor scrolls inside itself and draws only the lines near the view.
    // Without it, it would grow to the height of the whole text.
    const fitting = EditorView.theme({
      '&': { height: '100%' },
      '.cm-scroller': { overflow: 'auto' },
    })
    const language = codeLanguageSupport('javascript', 'en-US')
    const colors = syntaxHighlighting(defaultHighlightStyle)
    const extensions = [fitting, history(), keymap.of(defaultKeymap), language, colors]
    new EditorView({ parent: root, state: EditorState.create({ doc: source, extensions }) })
  },
  source: (root: HTMLElement) => showSource(root, {}),
  'shared source'(root: HTMLElement) {
    const doc = new Doc()
    const shared = doc.getText('text')
    shared.insert(0, source)
    const awareness = new Awareness(doc)
    // The undo manager is made after the text is inserted, so undoing cannot take the whole source
    // away.
    const collaboration = { text: shared, awareness, undoManager: new UndoManager(shared) }
    showSource(root, { code: '', collaboration })
  },
  'short Markdown': (root: HTMLElement) => showMarkdown(root, markdown(0.02), 'live'),
  // A share of 1 gives 1,200 parts and 0.02 gives 24, which is still enough for every kind of
  // block to occur.
  Markdown: (root: HTMLElement) => showMarkdown(root, markdown(1), 'live'),
  'short Markdown source': (root: HTMLElement) => showMarkdown(root, markdown(0.02), 'source'),
  'Markdown source': (root: HTMLElement) => showMarkdown(root, markdown(1), 'source'),
}

const root = document.createElement('div')
document.body.append(root)
// The browser encodes spaces in the fragment, so `#bare%20source` has to be decoded to find `bare
// source`. A name that is not in `pages` throws here.
pages[decodeURIComponent(location.hash.slice(1)) as keyof typeof pages](root)
