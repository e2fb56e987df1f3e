/** Opens what was just made, and asks for its name where the name stands. */

import type { ContentKind } from '@zarvo/content-domain/resources'
import type { Listing } from '../reading/listing.ts'
import type { NavigationState } from '../state.ts'
import type { ContentReading, NoteChanges } from '../surface.ts'

/** These are named in their heading; anything else on its row. */
const NAMED_IN_HEADING: ReadonlySet<ContentKind> = new Set(['page', 'folder', 'work-view'])

export interface OpeningParts {
  listing: Listing
  select: ContentReading['select']
}

export type Opening = ReturnType<typeof createOpening>

export function createOpening(
  { store, blocked, titleFocus }: NavigationState,
  { listing, select }: OpeningParts,
) {
  const startRename: NoteChanges['startRename'] = (id, surface) => {
    const item = store.resource(id)
    if (!item || store.isInbox(id) || blocked.value) return false
    const open = store.renamingResource
    if (open && open.id !== id) store.cancelRename(open.id)
    store.renamingSurface = surface
    store.renamingResource = item
    return true
  }

  function nameNew(id: string): void {
    const item = store.resource(id)
    if (!item) return
    if (NAMED_IN_HEADING.has(item.kind)) titleFocus.value = id
    else startRename(id)
  }

  /** Where its Desk is listed, an item opens on the frame it was made. */
  async function openNew(id: string, workId: string, { isNamed = false } = {}): Promise<void> {
    if (!store.resource(id)) await listing.loadCatalogue(workId).catch(() => undefined)
    const item = store.resource(id)
    if (!item) return
    void select(item)
    if (isNamed) nameNew(id)
  }

  return { startRename, openNew }
}
