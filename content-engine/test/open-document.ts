import { createHeadlessEditor } from '@lexical/headless'
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import { TEXT_ROOT } from '@zarvo/content-domain/shared-text'
import { $createParagraphNode, $createTextNode, $getRoot, $isElementNode } from 'lexical'
import { applyUpdate, Doc, encodeStateVector } from 'yjs'
import type { ApplyContext, Store } from '../surface.ts'
import { save } from '../testing.ts'

/** A shared document as a window has it open: it reads and saves it through the store. */
export class OpenDocument {
  readonly doc = new Doc()
  readonly editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })
  /** What was written here and not saved yet. */
  unsaved: string[] = []

  constructor(
    readonly store: Store,
    readonly id: string,
    readonly context: ApplyContext = { viewer: {} },
  ) {
    bindPageEditor(this.editor, this.doc)
    this.read()
    this.doc.on('update', (update, origin) => {
      if (origin !== 'store') this.unsaved.push(Buffer.from(update).toString('base64'))
    })
  }

  /** Reads what this window lacks. */
  read(): void {
    const { state } = this.store.request(
      {
        method: 'document-state',
        storeId: this.store.identity.storeId,
        id: this.id,
        stateVector: Buffer.from(encodeStateVector(this.doc)).toString('base64'),
      },
      this.context.viewer,
    )
    applyUpdate(this.doc, Buffer.from(state, 'base64'), 'store')
  }

  save(): void {
    const updates = this.unsaved
    this.unsaved = []
    for (const update of updates) {
      save(this.store, [{ type: 'update-document', id: this.id, update }], this.context)
    }
  }

  /** Types into the paragraph that begins with some words. */
  type(into: string, at: number, typed: string): void {
    this.#edit(() => {
      const texts = $getRoot().getAllTextNodes()
      texts.find((node) => node.getTextContent().startsWith(into))?.spliceText(at, 0, typed)
    })
  }

  /** Writes into the paragraph at some place of the page, a new one after the last. */
  write(at: number, text: string): void {
    this.#edit(() => {
      const paragraph = $getRoot().getChildAtIndex(at)
      const node = $createTextNode(text)
      if ($isElementNode(paragraph)) paragraph.append(node)
      else $getRoot().append($createParagraphNode().append(node))
    })
  }

  #edit(change: () => void): void {
    this.editor.update(change, { discrete: true })
  }

  get page(): string {
    return this.editor.read(() => $getRoot().getTextContent())
  }

  get text() {
    return this.doc.getText(TEXT_ROOT)
  }
}
