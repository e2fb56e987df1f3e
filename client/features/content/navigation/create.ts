/**
 * Puts the parts of the navigation together: `reading` fills the store from the local service,
 * `writing` carries every change there and back, and `changes` says which commands each thing that a
 * person can do stands for. Each uses those before it.
 */

import { Queue } from '@zarvo/basics/queue'
import { pageJournal, type ContentJournal } from '@zarvo/modules/content-journal'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { storeToRefs } from 'pinia'
import { computed, getCurrentScope, onScopeDispose, proxyRefs } from 'vue'
import type { ContentStore } from '../store/index.ts'
import { createWebLinkPreviews } from '../web-links/previews.ts'
import { createAccessChanges } from './changes/access.ts'
import { createDeskChanges } from './changes/desks.ts'
import { createDocumentChanges } from './changes/documents.ts'
import { createNoteChanges } from './changes/notes.ts'
import { createOpening } from './changes/opening.ts'
import { createUploading } from './changes/upload-children.ts'
import { createWebLinkChanges } from './changes/web-links.ts'
import { createFeed } from './reading/feed.ts'
import { createFiles, type FetchFile } from './reading/files.ts'
import { createListing } from './reading/listing.ts'
import { createOpenDocuments } from './reading/open-documents.ts'
import { createSelection } from './reading/selection.ts'
import { createShortcuts } from './reading/shortcuts.ts'
import { createStartUp } from './start-up.ts'
import { createState } from './state.ts'
import type { ContentNavigation } from './surface.ts'
import { createDrafts } from './writing/drafts.ts'
import { createWriting } from './writing/index.ts'
import { createOwnRevisions } from './writing/own-revisions.ts'
import { createRetention } from './writing/retention.ts'
import { createRetrying } from './writing/retrying.ts'
import { createDraftSaving } from './writing/saving-drafts.ts'
import { createSending } from './writing/sending.ts'
import { createShowing } from './writing/showing.ts'

/**
 * Everything here can be left out; the defaults are filled in when the navigation is made.
 */
export interface NavigationOptions {
  /** The waits before kept operations are tried again, in milliseconds; the last one repeats. */
  retryDelays?: readonly number[]
  /**
   * Has no default here: when it is left out, `createFiles` receives undefined.
   */
  fetchFile?: FetchFile
  /** Whether files can be fetched now. */
  isOnline?: () => boolean
  /** What stands behind a web address, as the cloud reads it. */
  readWebLink?: (url: string) => Promise<unknown>
}

/** The cloud's client loads with the first address. */
async function readThroughCloud(url: string): Promise<unknown> {
  // The import runs on the first call; later calls get the module that is already loaded.
  const { cloud } = await import('@zarvo/modules/cloud')
  return cloud.webLinkPreview(url)
}

/** Made once per window. Its timers end with the scope that it is made in. */
export function createContentNavigation(
  store: ContentStore,
  bridge: ContentBridge,
  journal: ContentJournal = pageJournal,
  options: NavigationOptions = {},
): ContentNavigation {
  // With these defaults the waits are 1, 3, 10 and 30 seconds, and then 30 again each time.
  const {
    retryDelays = [1000, 3000, 10_000, 30_000],
    fetchFile,
    isOnline = () => true,
    readWebLink = readThroughCloud,
  } = options
  // One state object is handed to the parts that need it, so an error or a block set by one of
  // them is seen by the others.
  const state = createState(store, bridge, journal)

  // The order follows the dependencies: the feed needs the listing and the open documents, and the
  // selection needs the listing.
  const listing = createListing(state)
  const documents = createOpenDocuments(state)
  const feed = createFeed(state, listing, documents)
  const selection = createSelection(state, listing)

  // There is one queue for the whole navigation. Retrying, writing and the purge of a Desk all
  // receive this same `enqueue`; a second queue would let them run without regard to one another.
  const { run: enqueue } = new Queue()
  // `retention` and `own` are made once and shared: drafts and sending must work on the same
  // objects, or one would not see what the other has recorded.
  const retention = createRetention()
  const own = createOwnRevisions()
  const showing = createShowing(state)
  const drafts = createDrafts(state, retention, own)
  const sending = createSending(state, {
    listing,
    feed,
    selection,
    retention,
    own,
    drafts,
    showing,
  })
  // Retrying works through `sending`, and `writing` is built on both, so they have to be made in
  // this order.
  const retrying = createRetrying(state, sending, enqueue, retryDelays)
  const writing = createWriting(state, { enqueue, showing, own, sending, retrying })
  const startUp = createStartUp(state, { feed, listing, selection, drafts, retrying })

  const { apply, descendants } = writing
  const { select, chooseWork } = selection
  const opening = createOpening(state, { listing, select })
  // Defined apart from the other link changes because it has two users: the previews write their
  // result with it, and it is also handed out below.
  const setWebLinkPreview: ContentNavigation['setWebLinkPreview'] = ({ id }, preview) =>
    apply([{ type: 'set-web-link-preview', id, preview }])
  // Built after `apply` exists, since a fetched preview is saved as an ordinary change, and before
  // the link changes, which ask it for previews.
  const previews = createWebLinkPreviews({
    read(id) {
      // Looked up afresh at each call, so a link that is gone, or an id of another kind, gives
      // undefined instead of an old item.
      const item = store.resource(id)
      return item?.kind === 'web-link' ? item : undefined
    },
    fetch: readWebLink,
    write: setWebLinkPreview,
  })
  // Vue warns when `onScopeDispose` is called without an active scope, hence the check. Within
  // one, the previews close together with it.
  if (getCurrentScope()) onScopeDispose(previews.close)

  const { busy, blocked, error, notice, pending, unsaved, deletedIds, movedIds } = state
  const { hasDrafts, edit, discardDraft } = drafts
  // `proxyRefs` lets callers read and set the refs without `.value`; a value destructured from the
  // result no longer follows changes. `storeToRefs` leaves out the store's actions, so the three
  // that are needed are added by hand. Where two spread parts share a key, the later one wins.
  return proxyRefs({
    ...storeToRefs(store),
    previewRename: store.previewRename,
    cancelRename: store.cancelRename,
    dragResource: store.dragResource,
    bridge,

    busy,
    blocked,
    error,
    notice,
    unsafe: retention.unsafe,
    pending,
    unsaved,
    deletedIds,
    movedIds,
    titleFocus: state.titleFocus,
    textFocus: state.textFocus,
    isSaving: state.isSaving,
    ...writing,

    ...startUp,
    refresh: listing.refresh,
    refreshSoon: listing.refreshSoon,
    // Passes on the id alone, so that further arguments from a caller do not reach
    // `loadCatalogue`.
    loadWork: (id: string) => listing.loadCatalogue(id),
    loading: computed(() => {
      // True only while the selected Desk has no catalogue yet and one is being loaded; loading a
      // known catalogue again does not count.
      const id = store.selectedWorkId
      return id !== undefined && !store.hasCatalogue(id) && store.loadingWorkIds.has(id)
    }),
    follow: feed.follow,
    async resume() {
      // Kept operations are tried at once, ahead of their next wait, but only if the feed reports
      // that it has resumed.
      if (await feed.resume()) retrying.retryNow()
    },
    onFollow: feed.onFollow,
    onSkip: feed.onSkip,
    select,
    selections: selection.selections,
    deselect: selection.deselect,
    chooseWork,
    ...createShortcuts(state, listing),
    ...createFiles(state, writing.creation, fetchFile),
    isOnline: computed(isOnline),

    drafts: drafts.drafts,
    edit,
    discardDraft,
    hasDrafts,
    ...createDraftSaving(state, drafts, apply),

    ...createDeskChanges(state, { enqueue, apply, hasDrafts, select, chooseWork }),
    ...createAccessChanges(state, apply),
    ...createNoteChanges(state, { apply, descendants, drafts: drafts.drafts, opening }),
    ...createWebLinkChanges(state, { apply, select, previews }),
    setWebLinkPreview,
    uploadChildren: createUploading(state, apply, select),
    ...createDocumentChanges(state, writing, documents),
  })
}
