/** Windows that have one page open together, for tests. Each hears of the others when it is told to. */
import { DOCUMENT_NODES, DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import { createHeadlessEditor } from '@lexical/headless'
import { $convertFromMarkdownString } from '@lexical/markdown'
import {
  $getRoot,
  $getSelection,
  $isRangeSelection,
  HISTORY_PUSH_TAG,
  type LexicalCommand,
  type LexicalEditor,
  type RangeSelection,
} from 'lexical'
import { applyAwarenessUpdate, Awareness, encodeAwarenessUpdate } from 'y-protocols/awareness'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { contentOf } from './content.ts'
import { createDocumentEditor } from './editor.ts'

const FROM_OTHERS = 'others'

/** A page with a Markdown text as the service would have saved it. */
export function savedPage(markdown: string): Uint8Array {
  const { doc, editor } = boundEditor()
  editor.update(() => $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS), {
    discrete: true,
  })
  return encodeStateAsUpdate(doc)
}

function boundEditor() {
  const doc = new Doc()
  const editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })
  bindPageEditor(editor, doc)
  return { doc, editor }
}

export class SharedWindow {
  readonly doc = new Doc()
  readonly editor: LexicalEditor
  readonly awareness: Awareness
  /** All that it did, in its order. */
  readonly #done: Uint8Array[] = []
  /** How much of what each other window did it has heard. */
  readonly #heard = new Map<SharedWindow, number>()
  readonly close: () => void

  constructor(saved: Uint8Array, clientId: number) {
    this.doc.clientID = clientId
    this.doc.on('update', (update: Uint8Array, origin: unknown) => {
      if (origin === FROM_OTHERS || origin === 'load') return
      this.#done.push(update)
    })
    this.awareness = new Awareness(this.doc)
    const presence = { awareness: this.awareness, name: `Window ${clientId}`, color: '#0f766e' }
    const element = document.body.appendChild(document.createElement('div'))
    const { editor, destroy } = createDocumentEditor({
      element,
      editable: true,
      collaboration: { doc: this.doc, initial: saved, presence },
      onError(error) {
        throw error
      },
    })
    this.editor = editor
    // Nothing has a place on the page here, and so no cursor is drawn.
    Object.defineProperty(element.nextElementSibling, 'offsetParent', { value: null })
    // Each window has somebody in it, whose cursor the others look for.
    this.awareness.setLocalStateField('focusing', true)
    this.close = () => {
      destroy()
      this.awareness.destroy()
      element.remove()
    }
    this.settle()
    // Somebody has clicked below the text.
    this.change(() => void $getRoot().selectEnd())
  }

  /** Takes in what another window did, or only the first of it. */
  hear(other: SharedWindow, count = Infinity): void {
    // The page has one selection, where each window would have its own to keep up to date.
    getSelection()?.removeAllRanges()
    const cursor = encodeAwarenessUpdate(other.awareness, [other.doc.clientID])
    applyAwarenessUpdate(this.awareness, cursor, FROM_OTHERS)
    const from = this.#heard.get(other) ?? 0
    const updates = other.#done.slice(from, from + count)
    this.#heard.set(other, from + updates.length)
    for (const update of updates) applyUpdate(this.doc, update, FROM_OTHERS)
  }

  /** Whether it did something that one of the others has not heard of yet. */
  unheardBy(others: SharedWindow[]): boolean {
    return others.some(
      (other) => other !== this && (other.#heard.get(this) ?? 0) < this.#done.length,
    )
  }

  settle(): void {
    this.editor.update(() => {}, { discrete: true })
  }

  change($change: () => void): void {
    this.editor.update($change, { discrete: true })
  }

  /** What comes next is undone by itself. */
  pause(): void {
    this.editor.update(() => {}, { discrete: true, tag: HISTORY_PUSH_TAG, onUpdate() {} })
  }

  select($select: (selection: RangeSelection) => void): void {
    this.change(() => {
      const selection = $getSelection()
      if ($isRangeSelection(selection)) $select(selection)
    })
  }

  async command<Payload>(command: LexicalCommand<Payload>, payload: Payload): Promise<void> {
    this.editor.dispatchCommand(command, payload)
    await this.rest()
  }

  /** Letter by letter, with what follows on each. */
  async type(text: string): Promise<void> {
    for (const letter of text) {
      this.select((selection) => selection.insertText(letter))
      await this.rest()
    }
  }

  /** What comes of a key comes within a few microtasks. */
  async rest(): Promise<void> {
    for (let turn = 0; turn < 3; turn += 1) await Promise.resolve()
    this.settle()
  }

  get content() {
    return contentIn(this.editor)
  }

  /** The page as somebody sees it who opens it now. */
  get saved() {
    const { doc, editor } = boundEditor()
    applyUpdate(doc, encodeStateAsUpdate(this.doc))
    editor.update(() => {}, { discrete: true })
    return contentIn(editor)
  }
}

function contentIn(editor: LexicalEditor) {
  const { body, bodyEditorState } = contentOf(editor.getEditorState())
  // How the next letter of an empty block will look is for each window to know, and what the Markdown
  // is written with shows in that.
  const isOwn = (key: string) => ['textFormat', 'textStyle', '$'].includes(key)
  const state: unknown = JSON.parse(bodyEditorState, (key, value) =>
    isOwn(key) ? undefined : value,
  )
  return { body, state }
}
