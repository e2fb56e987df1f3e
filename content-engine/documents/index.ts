/**
 * Shared documents: what people, agents and devices write together. A document is made from an
 * item's content when somebody first opens it for writing, and from then on every change of that
 * content goes through it, so that nothing is written over in an open window.
 *
 * The code that edits documents takes longer to load than most requests take to answer; it is
 * loaded when a document is first touched.
 */

import { canonical } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type {
  ContentResource,
  ContentResourceOf,
  FileResource,
} from '@zarvo/content-domain/resources'
import { decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import { CONTENT_FILE_ELSEWHERE } from '@zarvo/contracts/daemon/content/identity'
import {
  contentDocument,
  type RichDocument,
  validateContentDocument,
} from '@zarvo/contracts/daemon/content/rich-document'
import { checked, conflict, ContentRefusal, invalid } from '../refusal.ts'
import type { StoreFile } from '../store/file.ts'
import type { ItemNode } from '../store/items.ts'
import { versionBytes } from '../store/versions.ts'
import defer * as encoding from './encoding.ts'
import defer * as pages from './pages.ts'
import defer * as texts from './texts.ts'

/** A shared document as it is stored, with what it says. */
export interface Shared {
  state: Uint8Array
  /** The text of a file, or the editor's state of a rich document. */
  content: string
}

export interface Updated extends Shared {
  /** Whether it says something else than before. */
  isNew: boolean
  /** Whether some of what was written waits for changes that came before it. */
  lacks: boolean
}

export const RICH_KINDS = ['page', 'folder', 'work'] as const
export type RichItem = ContentResourceOf<(typeof RICH_KINDS)[number]>

export function canBeShared(item: ContentResource): item is RichItem | FileResource {
  return item.kind === 'file' || isOneOf(RICH_KINDS, item.kind)
}

export function hasSharedDocument({ database }: StoreFile, id: string): boolean {
  return database.get('SELECT 1 FROM documents WHERE itemId = ?', id) !== undefined
}

/**
 * What an operation does to shared documents. Another copy of the store that runs it again merges what
 * whole writes did here: written anew there, they would undo what others wrote meanwhile.
 */
export class DocumentChanges {
  /** By item: the document before the operation. */
  readonly #before = new Map<string, Uint8Array>()
  readonly #rewritten = new Set<string>()

  constructor(
    readonly file: StoreFile,
    /** What whole writes did where the operation first ran, in base64. */
    readonly given: Readonly<Record<string, string>> = {},
    /** Refuses changes that build on some which are not here: nobody would see them. */
    readonly refusesGaps = false,
  ) {}

  get ids(): string[] {
    return [...this.#before.keys()]
  }

  /** What whole writes did, for copies of the store that run the operation again. */
  get rewritten(): Record<string, string> {
    const changes = [...this.#rewritten].flatMap((id) => {
      const state = savedState(this.file, id)
      const before = this.#before.get(id)
      if (!state || !before) return []
      return [[id, Buffer.from(encoding.addedSince(before, state)).toString('base64')]]
    })
    return Object.fromEntries(changes)
  }

  keep(id: string, before: Uint8Array, state: Uint8Array): void {
    if (!this.#before.has(id)) this.#before.set(id, before)
    keepState(this.file, id, state)
  }

  keepRewritten(id: string, before: Uint8Array, state: Uint8Array): void {
    this.#rewritten.add(id)
    this.keep(id, before, state)
  }

  /** Merges a change with `update`, and whatever else of the document came with the operation. */
  merge(id: string, before: Uint8Array, update: Update, ...changes: Uint8Array[]): Updated {
    const given = this.given[id]
    const all = given === undefined ? changes : [Buffer.from(given, 'base64'), ...changes]
    let merged: Updated = { state: before, content: '', isNew: false, lacks: false }
    let isNew = false
    for (const change of all) {
      merged = fitting(() => update(merged.state, change))
      isNew ||= merged.isNew
    }
    if (merged.lacks && this.refusesGaps) {
      throw conflict('This change builds on others that aren’t here yet.', 'missing-document')
    }
    this.keep(id, before, merged.state)
    return { ...merged, isNew }
  }
}

type Update = (state: Uint8Array, change: Uint8Array) => Updated

/** The shared document of an item, which is made when there is none. */
export function sharedDocument(file: StoreFile, item: RichItem | FileResource): Uint8Array {
  const saved = savedState(file, item.id)
  if (saved) return saved
  const { state } =
    item.kind === 'file'
      ? texts.write(item.id, undefined, textOf(file, item))
      : fitting(
          () => pages.write(item.id, undefined, richDocumentOf(item).editorState),
          'What is written here can’t be read by the editor.',
        )
  keepState(file, item.id, state)
  return state
}

/**
 * Takes in what the origin of the store has of a document, and answers what it says. Only that is
 * written: what the editor would add here, the origin added there.
 */
export function takeInDocument(
  file: StoreFile,
  item: Pick<ItemNode, 'id' | 'kind'>,
  change: Uint8Array,
): string {
  const saved = savedState(file, item.id)
  keepState(file, item.id, saved ? encoding.merged(saved, change) : change)
  return documentText(file, item) ?? ''
}

/** What the shared document of an item says; nothing without one. */
export function documentText(
  file: StoreFile,
  { id, kind }: Pick<ItemNode, 'id' | 'kind'>,
): string | undefined {
  const state = savedState(file, id)
  return state && (kind === 'file' ? texts.read(state) : pages.read(id, state))
}

/** What this copy has of a document, for somebody who is to tell what it lacks. */
export function documentVector(file: StoreFile, id: string): Uint8Array | undefined {
  const state = savedState(file, id)
  return state && encoding.vectorOf(state)
}

/** What somebody lacks of a document who has what their state vector says. */
export function missingFrom(state: Uint8Array, stateVector: Uint8Array): Uint8Array {
  return fitting(() => encoding.missingIn(stateVector, state))
}

/** Takes a change into an item's rich document; answers what it says now, if that is new. */
export function updateRichDocument(
  changes: DocumentChanges,
  item: RichItem,
  change: Uint8Array,
): RichDocument | undefined {
  const before = sharedDocument(changes.file, item)
  const update: Update = (state, part) => pages.update(item.id, state, part)
  const { content, isNew } = changes.merge(item.id, before, update, change)
  return isNew ? documentOf(content) : undefined
}

/** The same for the text of a file; answers it in any case. */
export function updateText(
  changes: DocumentChanges,
  item: FileResource,
  change: Uint8Array,
): string {
  const before = sharedDocument(changes.file, item)
  return changes.merge(item.id, before, texts.update, change).content
}

/**
 * Writes a whole new document over an item's, as a change of the shared one. Answers what the item
 * then says.
 */
export function rewriteRichDocument(
  changes: DocumentChanges,
  item: RichItem,
  document: RichDocument,
): RichDocument {
  const before = editable(changes.file, item)
  // No editor reads what was here, so nobody writes in it.
  if (!before) return document
  if (changes.given[item.id] !== undefined) {
    const update: Update = (state, part) => pages.update(item.id, state, part)
    return documentOf(changes.merge(item.id, before, update).content)
  }
  const { state, content } = fitting(() => pages.write(item.id, before, document.editorState))
  changes.keepRewritten(item.id, before, state)
  const isAsSent = canonical(JSON.parse(content)) === canonical(JSON.parse(document.editorState))
  return isAsSent ? document : { version: 1, editorState: content }
}

function editable(file: StoreFile, item: RichItem): Uint8Array | undefined {
  try {
    return sharedDocument(file, item)
  } catch (failure) {
    if (failure instanceof ContentRefusal) return undefined
    throw failure
  }
}

/**
 * The same for new bytes of a file that people write in. Those that are no text end its document.
 * Answers the text that came of them and of what others wrote.
 */
export function rewriteText(
  changes: DocumentChanges,
  id: string,
  read: () => Uint8Array | undefined,
): string | undefined {
  const before = savedState(changes.file, id)
  if (!before) return undefined
  if (changes.given[id] !== undefined) return changes.merge(id, before, texts.update).content
  const bytes = read()
  const text = bytes && decodeContentText(bytes, true)
  if (text === undefined) eraseSharedDocument(changes.file, id)
  else changes.keepRewritten(id, before, texts.write(id, before, text).state)
  return text
}

export function eraseSharedDocument({ database }: StoreFile, id: string): void {
  database.run('DELETE FROM documents WHERE itemId = ?', id)
}

function documentOf(editorState: string): RichDocument {
  const document: RichDocument = { version: 1, editorState }
  checked(() => validateContentDocument(document))
  return document
}

/** Whether a document says nothing: one paragraph without a word, as every new one has. */
export function isBlank(editorState: string): boolean {
  const { children } = JSON.parse(editorState).root as { children: { children?: unknown[] }[] }
  return children.every((block) => block.children?.length === 0)
}

function richDocumentOf(item: RichItem): RichDocument {
  return (item.kind === 'work' ? item.overview : item.document) ?? contentDocument()
}

export function savedState({ database }: StoreFile, id: string): Uint8Array | undefined {
  return database.get<{ state: Uint8Array }>('SELECT state FROM documents WHERE itemId = ?', id)
    ?.state
}

function keepState({ database }: StoreFile, id: string, state: Uint8Array): void {
  database.run(
    `INSERT INTO documents (itemId, state) VALUES (?, ?)
      ON CONFLICT (itemId) DO UPDATE SET state = excluded.state`,
    id,
    state,
  )
}

function textOf(file: StoreFile, { currentVersion }: FileResource): string {
  const bytes = versionBytes(file, currentVersion.id)
  if (!bytes) throw new ContentRefusal('busy', CONTENT_FILE_ELSEWHERE)
  // With its byte order mark and line ends, so that the file can be written back exactly.
  const text = decodeContentText(bytes, true)
  if (text === undefined) throw invalid('This file isn’t a text.')
  return text
}

/** What comes from outside may be no change at all, or one that no editor could show. */
function fitting<Result>(
  work: () => Result,
  sentence = 'This change doesn’t fit the document.',
): Result {
  try {
    return work()
  } catch {
    throw invalid(sentence)
  }
}
