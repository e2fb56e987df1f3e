/**
 * Rich documents as shared ones. They are written and read by the very editor that windows use, just
 * without a page around it, so that there is one way only in which a document becomes shared.
 */

import { createHeadlessEditor } from '@lexical/headless'
import { digestOf } from '@zarvo/basics/node/digest'
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import type { EditorState } from 'lexical'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { writeAs } from './encoding.ts'
import type { Shared, Updated } from './index.ts'
import { $rewriteRoot } from './rewriting.ts'

/** Opening a long page takes far longer than changing it. */
const KEPT_OPEN = 20

class OpenPage {
  readonly #doc = new Doc()
  readonly #editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })

  /** What a state of the editor says, which never changes. */
  #said: { state: EditorState; content: string } | undefined

  constructor() {
    bindPageEditor(this.#editor, this.#doc)
  }

  hear(itemId: string, change: Uint8Array): void {
    // The editor may have something to add, such as a paragraph to a page left without any.
    writeAs(this.#doc, itemId, change)
    applyUpdate(this.#doc, change)
    this.#editor.update(() => {}, { discrete: true })
  }

  write(itemId: string, content: string): void {
    writeAs(this.#doc, itemId, content)
    this.#editor.update(() => $rewriteRoot(this.#editor.getEditorState(), content), {
      discrete: true,
    })
  }

  /** Whether some of what was heard waits for changes that came before it. */
  get lacks(): boolean {
    return this.#doc.store.pendingStructs !== null
  }

  get shared(): Shared {
    return { state: encodeStateAsUpdate(this.#doc), content: this.content }
  }

  get content(): string {
    const state = this.#editor.getEditorState()
    // Writing down a long page takes as long as a change of it.
    if (this.#said?.state !== state) this.#said = { state, content: JSON.stringify(state) }
    return this.#said.content
  }
}

/**
 * The pages worked on last, each under the digest of its state: one whose change was taken back, or
 * that another process changed, is never found again.
 */
const open = new Map<string, OpenPage>()

function take(itemId: string, state: Uint8Array): OpenPage {
  const digest = digestOf(state)
  const known = open.get(digest)
  open.delete(digest)
  if (known) return known
  const page = new OpenPage()
  page.hear(itemId, state)
  return page
}

function keep(page: OpenPage): Shared {
  const { shared } = page
  open.set(digestOf(shared.state), page)
  for (const digest of open.keys()) {
    if (open.size <= KEPT_OPEN) break
    open.delete(digest)
  }
  return shared
}

/** What a document says. */
export function read(itemId: string, state: Uint8Array): string {
  return keep(take(itemId, state)).content
}

/** Takes in what somebody wrote elsewhere. */
export function update(itemId: string, state: Uint8Array, change: Uint8Array): Updated {
  const page = take(itemId, state)
  const before = page.content
  page.hear(itemId, change)
  const shared = keep(page)
  return { ...shared, isNew: shared.content !== before, lacks: page.lacks }
}

/** Writes a whole content into a document, or into a new one. */
export function write(itemId: string, state: Uint8Array | undefined, content: string): Shared {
  const page = state ? take(itemId, state) : new OpenPage()
  page.write(itemId, content)
  return keep(page)
}
