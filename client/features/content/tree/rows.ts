/** The rows of a Desk's tree, from what the Desk holds and from what its shortcuts lead to. */
import type {
  CatalogueResource,
  ContentResource,
  ShortcutResolution,
  ShortcutResource,
  WorkResource,
} from '@zarvo/content-domain/resources'
import { byContainer } from '../store/index.ts'
import type { NameOrder } from './name-order.ts'

export interface DocsTreeRow {
  /** Unique in the tree. For what lies in the Desk itself it is the item's id. */
  key: string
  /** Depth, from 1. */
  level: number
  /** The key of the row that this one lies in. */
  parent?: string
  /** The outermost shortcut that leads here. */
  through?: ShortcutResource
  /** What the row shows: of a shortcut its original, unless that can't be read. */
  resource: ContentResource
  /** For a shortcut's own row. */
  shortcut?: ShortcutResource
  /** Why a shortcut's row does not open as its original does. */
  status?: 'above' | Exclude<ShortcutResolution['status'], 'readable' | 'hidden'>
  /** Only this person sees the row. */
  overlay?: true
  /** The group of canvas pages in a Desk that a shortcut leads to. */
  section?: 'canvas'
  /** The place among its siblings, from 1, and how many they are. */
  position: number
  siblings: number
}

export interface DocsTreeSource {
  catalogue: (deskId: string) => readonly CatalogueResource[]
  hasCatalogue: (deskId: string) => boolean
  /** Has a Desk listed; its rows come when the tree is built again. */
  loadWork: (deskId: string) => void
  /** What a shortcut leads to, once that is known. */
  original: (shortcut: ShortcutResource) => ShortcutResolution | undefined
  /** Whether an overlay's own place can be read, once that is known. */
  placeReadable?: (shortcut: ShortcutResource) => boolean | undefined
  isOpen: (row: DocsTreeRow) => boolean
  /** What rows are sorted by. */
  label: (row: DocsTreeRow) => string
  order: NameOrder
  /** Lists the Desk's canvas pages. */
  canvases?: boolean
  /** The shortcuts that this person alone sees in a Desk or folder. */
  overlays?: (placeId: string) => readonly ShortcutResource[]
}

const TREE_KINDS = ['folder', 'page', 'file', 'web-link'] as const

export function isTreeKind({ kind }: ContentResource): boolean {
  return (TREE_KINDS as readonly string[]).includes(kind)
}

/** What a shortcut's row can show. */
function isOriginalKind(resource: ContentResource): boolean {
  return resource.kind === 'work' || isTreeKind(resource)
}

/** A shortcut's row, or one that a shortcut leads to. */
export function isForeignRow({ shortcut, through }: DocsTreeRow): boolean {
  return shortcut !== undefined || through !== undefined
}

/** Whether two rows show the same in the same place. */
export function isSameRow(a: DocsTreeRow, b: DocsTreeRow): boolean {
  const fields = Object.keys({ ...a, ...b }) as (keyof DocsTreeRow)[]
  return fields.every((field) => a[field] === b[field])
}

export function isExpandableRow({ status, section, resource }: DocsTreeRow): boolean {
  if (status) return false
  return section !== undefined || resource.kind === 'folder' || resource.kind === 'work'
}

/** What a row shows, before it has a place. */
type Shown = Pick<DocsTreeRow, 'resource' | 'shortcut' | 'status' | 'overlay' | 'section'>

/** The rows that show, each followed by those in it. */
export function docsTreeRows(owner: WorkResource, source: DocsTreeSource): DocsTreeRow[] {
  const rows: DocsTreeRow[] = []
  /** What lies above the row being built: a shortcut to any of it would go round in circles. */
  const branch = new Set([owner.id])

  function shownOf(item: ContentResource, parent?: DocsTreeRow): Shown | undefined {
    if (isTreeKind(item)) return { resource: item }
    if (item.kind === 'work-view') {
      return parent && isForeignRow(parent) ? undefined : { resource: item }
    }
    if (item.kind === 'canvas') {
      return source.canvases && !parent ? { resource: item } : undefined
    }
    if (item.kind !== 'shortcut') return undefined
    const { status, resource } = source.original(item) ?? { status: 'hidden' }
    if (status === 'hidden') return undefined
    if (status !== 'readable') return { resource: item, shortcut: item, status }
    if (!isOriginalKind(resource)) return undefined
    return { resource, shortcut: item, status: branch.has(resource.id) ? 'above' : undefined }
  }

  /** What a Desk or folder shows, its overlays last. */
  function contentsOf(container: string, deskId: string, parent?: DocsTreeRow): Shown[] {
    const own = (byContainer(source.catalogue(deskId)).get(container) ?? []).filter(
      (item) => item.kind !== 'shortcut' || !item.place || source.placeReadable?.(item) === false,
    )
    const overlays = parent && isForeignRow(parent) ? [] : (source.overlays?.(container) ?? [])
    return [
      ...own.flatMap((item) => shownOf(item, parent) ?? []),
      ...overlays.flatMap((item) => {
        const shown = shownOf(item, parent)
        return shown ? { ...shown, overlay: true as const } : []
      }),
    ]
  }

  /** Adds the rows in a row, or at the top, in the order of their names; `last` comes after them. */
  function add(items: readonly Shown[], parent?: DocsTreeRow, last: readonly Shown[] = []): void {
    const prefix = parent && isForeignRow(parent) ? `${parent.key}/` : ''
    const placed = ({ resource, shortcut, status, overlay, section }: Shown): DocsTreeRow => ({
      key: prefix + (section ?? (shortcut ?? resource).id),
      level: (parent?.level ?? 0) + 1,
      parent: parent?.key,
      through: parent?.through ?? parent?.shortcut,
      resource,
      shortcut,
      status,
      overlay,
      section,
      position: 0,
      siblings: items.length + last.length,
    })
    const named = source.order(parent?.key ?? '', items.map(placed), source.label)
    for (const [place, row] of [...named, ...last.map(placed)].entries()) {
      row.position = place + 1
      rows.push(row)
      if (isExpandableRow(row) && source.isOpen(row)) expand(row)
    }
  }

  function expand(row: DocsTreeRow): void {
    const { id, workId, kind } = row.resource
    if (isForeignRow(row) && !source.hasCatalogue(workId)) source.loadWork(workId)
    const canvases = kind === 'work' ? canvasPagesOf(id) : []
    if (row.section) {
      add(canvases, row)
      return
    }
    const isNew = !branch.has(id)
    branch.add(id)
    const group = { resource: row.resource, section: 'canvas' } as const
    add(contentsOf(id, workId, row), row, canvases.length > 0 ? [group] : [])
    if (isNew) branch.delete(id)
  }

  const canvasPagesOf = (deskId: string): Shown[] =>
    source
      .catalogue(deskId)
      .filter((item) => item.kind === 'canvas' && item.deletedAt === undefined)
      .map((resource) => ({ resource }))

  add(contentsOf(owner.id, owner.id))
  return rows
}
