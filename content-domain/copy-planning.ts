/**
 * Copies and shortcuts, planned as the commands that make them. Nothing is read or sent here.
 *
 * A copy carries what its commands name: names, documents, addresses with their previews, views and a
 * file's present bytes. Records become plain notes, and no canvas page is copied.
 */

import { plainCopy } from '@zarvo/basics/json'
import { cutText } from '@zarvo/basics/text'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type { ContentCommand, ContentCommandOf } from '@zarvo/contracts/daemon/content/operation'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { WorkViewSettings } from '@zarvo/contracts/daemon/content/work-views'
import type { ContentHome, ContentResource, FileResource, WorkViewResource } from './resources.ts'

/**
 * How much one batch of commands holds: characters of JSON text, which even at three bytes each stay
 * well under what a store takes at once.
 */
export const COPY_BATCH_BYTES = 4 * 1024 * 1024
const COPY_BATCH_COMMANDS = 100

/** The longest name that a store takes. */
const MOST_OF_NAME = 240

/** Where copies and shortcuts go: a Desk or a folder. */
export type CopyContainer = Pick<ContentResource, 'id' | 'homeStoreId'>
export type PersonalHome = Pick<ContentHome, 'storeId' | 'inboxId'>

/** A copy that is to be made: its own id, and where it goes under which name. */
interface PlacedCopy {
  id: string
  parentId: string
  title: string
}

export interface CopyPlan {
  /** The copy of the item itself; the copies of what it holds have ids of their own. */
  id: string
  /** What makes the copies, in order; the first batch makes the one that holds the others. */
  batches: ContentCommand[][]
  /** Shortcuts to other stores, which live in the person's General. */
  overlays: ContentCommandOf<'create-shortcut'>[]
  /** What copied folders say about themselves, for when they exist. */
  documents: { id: string; document: RichDocument }[]
  /** Files whose bytes have to be read first. */
  files: (PlacedCopy & { source: FileResource })[]
  /** The originals of everything that is copied. */
  copied: ContentResource[]
}

export interface CopyOptions {
  /** What the copy of the item itself is called. */
  title: string
  personal: PersonalHome | undefined
  /** The container, the folders above it and its Desk. */
  above: ReadonlySet<string>
  /** What a folder holds. */
  children(id: string): Iterable<ContentResource>
  newId?: () => string
}

/** Plans a copy of an item, with everything in it, that stands on its own. */
export function planCopy(
  source: ContentResource,
  container: CopyContainer,
  { title, personal, above, children, newId = () => crypto.randomUUID() }: CopyOptions,
): CopyPlan {
  const id = newId()
  const plan: CopyPlan = { id, batches: [], overlays: [], documents: [], files: [], copied: [] }
  const commands: ContentCommand[] = []
  const walk: { source: ContentResource; copy: PlacedCopy }[] = [
    { source, copy: { id, parentId: container.id, title } },
  ]

  // The walk grows as folders are met, so whatever holds a copy is made before it.
  for (const { source, copy } of walk) {
    if (source.kind === 'shortcut') {
      // An overlay belongs to its place, and a shortcut to what holds it would show only itself.
      if (source.place || above.has(source.target.resourceId)) continue
      const parent = { id: copy.parentId, homeStoreId: container.homeStoreId }
      const command = shortcutCommand(source.target, parent, personal, copy.id)
      if (command.place) plan.overlays.push(command)
      else commands.push(command)
      continue
    }
    if (source.kind === 'file') {
      plan.files.push({ ...copy, source })
    } else {
      const command = copyCommand(source, copy)
      if (!command) continue
      commands.push(command)
    }
    plan.copied.push(source)
    if (source.kind !== 'folder') continue
    if (source.document) {
      plan.documents.push({ id: copy.id, document: plainCopy(source.document) })
    }
    for (const child of children(source.id)) {
      if (child.deletedAt !== undefined) continue
      walk.push({ source: child, copy: { id: newId(), parentId: copy.id, title: child.title } })
    }
  }
  plan.batches = copyBatches(commands)
  return plan
}

/** The command that makes a copy; nothing for what can't be copied. */
function copyCommand(source: ContentResource, copy: PlacedCopy): ContentCommand | undefined {
  switch (source.kind) {
    case 'folder':
      return { type: 'create-folder', ...copy }
    case 'page':
      return { type: 'create-page', ...copy, document: plainCopy(source.document) }
    case 'work':
      // Of a Desk, its Overview.
      return { type: 'create-page', ...copy, document: plainCopy(source.overview) }
    case 'web-link': {
      const { url, preview } = source
      const isNamed = source.named || copy.title !== source.title
      return {
        type: 'create-web-link',
        ...copy,
        url,
        ...(isNamed && { named: true }),
        ...(preview && { preview: plainCopy(preview) }),
      }
    }
    case 'work-view':
      return {
        type: 'create-work-view',
        ...copy,
        source: source.source,
        view: viewSettings(source),
      }
    default:
      return undefined
  }
}

function viewSettings(view: WorkViewResource): WorkViewSettings {
  if (view.source !== 'tasks') return { layout: view.layout, sort: view.sort }
  return { layout: view.layout, tasks: plainCopy(view.tasks), sort: view.sort }
}

/**
 * The name of a copy that goes among others. A taken name gets a suffix, before the extension of a
 * file; a long one makes room for it.
 */
export function copyTitle(
  name: string,
  taken: Iterable<string>,
  /** Names the n-th copy of something. */
  suffix: (name: string, n: number) => string,
  isFile = false,
): string {
  const names = new Set(Array.from(taken, comparable))
  if (!names.has(comparable(name))) return name
  const point = isFile ? name.lastIndexOf('.') : -1
  const end = point > 0 ? point : name.length
  const [base, extension] = [name.slice(0, end), name.slice(end)]
  for (let n = 1; ; n++) {
    const whole = suffix(base, n) + extension
    const excess = Math.max(0, whole.length - MOST_OF_NAME)
    const fitting = excess ? suffix(cutText(base, base.length - excess), n) + extension : whole
    if (!names.has(comparable(fitting))) return fitting
  }
}

/** Names that differ in case or in the spaces around them are the same to people. */
function comparable(name: string): string {
  return name.trim().toLocaleLowerCase()
}

/** Splits commands, in order, into operations that a store takes. */
export function copyBatches(
  commands: readonly ContentCommand[],
  bytes = COPY_BATCH_BYTES,
): ContentCommand[][] {
  const batches: ContentCommand[][] = []
  let batch: ContentCommand[] = []
  let size = 0
  for (const command of commands) {
    const { length } = JSON.stringify(command)
    if (batch.length === COPY_BATCH_COMMANDS || (batch.length > 0 && size + length > bytes)) {
      batches.push(batch)
      batch = []
      size = 0
    }
    batch.push(command)
    size += length
  }
  if (batch.length > 0) batches.push(batch)
  return batches
}

/**
 * Makes a shortcut in a container. To an item of another store it becomes an overlay instead: it
 * lives in the person's General, shows in the container, and nobody else sees it.
 */
export function shortcutCommand(
  target: ContentReference,
  container: CopyContainer,
  personal: PersonalHome | undefined,
  id: string = crypto.randomUUID(),
): ContentCommandOf<'create-shortcut'> {
  const { id: parentId, homeStoreId: storeId } = container
  const isOverlay = personal && storeId !== personal.storeId && target.storeId !== storeId
  return isOverlay
    ? {
        type: 'create-shortcut',
        id,
        parentId: personal.inboxId,
        target,
        place: { storeId, resourceId: parentId },
      }
    : { type: 'create-shortcut', id, parentId, target }
}

/** Whether copies could be seen by people who can't open their originals. */
export function widensAudience(
  copied: Iterable<Pick<ContentResource, 'homeStoreId' | 'policyId'>>,
  container: Pick<ContentResource, 'homeStoreId' | 'policyId'>,
  /** The copies go into the person's own store. */
  onlyMe: boolean,
): boolean {
  const { homeStoreId, policyId } = container
  return (
    !onlyMe &&
    [...copied].some((item) => item.homeStoreId !== homeStoreId || item.policyId !== policyId)
  )
}
