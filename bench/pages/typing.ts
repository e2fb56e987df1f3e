/** The page of `bench/typing.ts`: a long document, as people edit it and in the bare framework. */
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { DocumentComposer } from '@zarvo/ui/document'
import '@zarvo/ui/theme/index.css'
import { createEmptyHistoryState, registerHistory } from '@lexical/history'
import { registerRichText } from '@lexical/rich-text'
import { $createParagraphNode, $createTextNode, $getRoot, createEditor } from 'lexical'
import { createApp, h, ref } from 'vue'
import { Awareness } from 'y-protocols/awareness'
import { Doc, encodeStateAsUpdate } from 'yjs'

const PARAGRAPHS = 5000
const SENTENCE = 'The quick brown fox jumps over the lazy dog, and the dog lets it. '

const text = createEditor({ nodes: DOCUMENT_NODES })
const shared = new Doc()
bindPageEditor(text, shared)
text.update(
  () => {
    for (let index = 0; index < PARAGRAPHS; index += 1) {
      const words = $createTextNode(`${index} ${SENTENCE.repeat(1 + (index % 3))}`)
      $getRoot().append($createParagraphNode().append(words))
    }
  },
  { discrete: true },
)
const bodyEditorState = JSON.stringify(text.getEditorState())

const pages = {
  bare(root: HTMLElement) {
    root.contentEditable = 'true'
    const editor = createEditor({ nodes: DOCUMENT_NODES })
    editor.setRootElement(root)
    registerRichText(editor)
    registerHistory(editor, createEmptyHistoryState(), 300)
    editor.setEditorState(editor.parseEditorState(bodyEditorState))
  },
  document(root: HTMLElement) {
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
    const collaboration = { doc, initial: encodeStateAsUpdate(shared), presence }
    const modelValue = { body: '', bodyEditorState: '' }
    createApp(() => h(DocumentComposer, { modelValue, mentions: [], collaboration })).mount(root)
  },
}

const root = document.createElement('div')
document.body.append(root)
pages[location.hash.slice(1) as keyof typeof pages](root)
