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
import { checked, ContentRefusal, invalid } from '../refusal.ts'
import type { StoreFile } from '../store/file.ts'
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
}

export const RICH_KINDS = ['page', 'folder', 'work'] as const
export type RichItem = ContentResourceOf<(typeof RICH_KINDS)[number]>

export function canBeShared(item: ContentResource): item is RichItem | FileResource {
  return item.kind === 'file' || isOneOf(RICH_KINDS, item.kind)
}

export function hasSharedDocument({ database }: StoreFile, id: string): boolean {
  return database.get('SELECT 1 FROM documents WHERE itemId = ?', id) !== undefined
}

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

/** What somebody lacks of a document who has what their state vector says. */
export function missingFrom(state: Uint8Array, stateVector: Uint8Array): Uint8Array {
  return fitting(() => encoding.missingIn(stateVector, state))
}

/** Takes a change into an item's rich document; answers what it says now, if that is new. */
export function updateRichDocument(
  file: StoreFile,
  item: RichItem,
  change: Uint8Array,
): RichDocument | undefined {
  const before = sharedDocument(file, item)
  const { state, content, isNew } = fitting(() => pages.update(item.id, before, change))
  keepState(file, item.id, state)
  if (!isNew) return undefined
  const document: RichDocument = { version: 1, editorState: content }
  checked(() => validateContentDocument(document))
  return document
}

/** The same for the text of a file. */
export function updateText(
  file: StoreFile,
  item: FileResource,
  change: Uint8Array,
): string | undefined {
  const before = sharedDocument(file, item)
  const { state, content, isNew } = fitting(() => texts.update(before, change))
  keepState(file, item.id, state)
  return isNew ? content : undefined
}

/**
 * Writes a whole new document over an item's, as a change of the shared one if there is any. Answers
 * what the item then says.
 */
export function rewriteRichDocument(
  file: StoreFile,
  id: string,
  document: RichDocument,
): RichDocument {
  const before = savedState(file, id)
  if (!before) return document
  const { state, content } = fitting(() => pages.write(id, before, document.editorState))
  keepState(file, id, state)
  const isAsSent = canonical(JSON.parse(content)) === canonical(JSON.parse(document.editorState))
  return isAsSent ? document : { version: 1, editorState: content }
}

/** The same for new bytes of a file. Those that are no text end its shared document. */
export function rewriteText(file: StoreFile, id: string, bytes: Uint8Array): void {
  const before = savedState(file, id)
  if (!before) return
  const text = decodeContentText(bytes, true)
  if (text === undefined) eraseSharedDocument(file, id)
  else keepState(file, id, texts.write(id, before, text).state)
}

export function eraseSharedDocument({ database }: StoreFile, id: string): void {
  database.run('DELETE FROM documents WHERE itemId = ?', id)
}

function richDocumentOf(item: RichItem): RichDocument {
  return (item.kind === 'work' ? item.overview : item.document) ?? contentDocument()
}

function savedState({ database }: StoreFile, id: string): Uint8Array | undefined {
  return database.get<{ state: Uint8Array }>('SELECT state FROM documents WHERE itemId = ?', id)
    ?.state
}

function keepState({ database }: StoreFile, id: string, state: Uint8Array): void {
  database.run('INSERT OR REPLACE INTO documents (itemId, state) VALUES (?, ?)', id, state)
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
