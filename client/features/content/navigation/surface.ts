/**
 * What the window's content navigation offers to views and services: one object per window, the
 * only writer of content in it. Values read like plain properties and are followed like references;
 * take the object itself along, not its properties.
 *
 * Writes never reject. They show at once, answer whether they were saved, and leave the reason in
 * `error` when they were not.
 */

import type { CanvasPreset, FileUpload } from '@zarvo/contracts/daemon/content/canvas'
import type { AgentProfile } from '@zarvo/contracts/daemon/content/desk-agent'
import type { AgentFinish, AgentShape, CalendarColor } from '@zarvo/contracts/daemon/looks'
import type { ContentGrants, TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import type { WebLinkPreview } from '@zarvo/contracts/daemon/content/web-links'
import type { WorkViewSettings, WorkViewSource } from '@zarvo/contracts/daemon/content/work-views'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import type { DocumentState } from '@zarvo/content-domain/answers'
import type {
  CatalogueResource,
  ContentDownload,
  ContentResource,
  ContentTombstone,
  FileResource,
  FileVersion,
  PolicyResource,
  ShortcutResolution,
  ShortcutResource,
  WebLinkResource,
  WorkResource,
  WorkViewResource,
} from '@zarvo/content-domain/resources'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import type { ContentStore, ListedContent, VersionReference } from '../store/index.ts'

/** By item: the revision that the person saw, or null for an item that is not known to be saved. */
export type Revisions = ContentOperation['revisions']

/** The whole unsaved content of one item, with the revision that it was written over. */
export type ContentDraft = { revision: number } & (
  | { kind: 'work'; overview: RichDocument }
  | { kind: 'page'; document: RichDocument }
  | { kind: 'file'; code: string; mediaType: string }
)

/** What the store holds, handed on as it is. */
type StoreView = Pick<
  ContentStore,
  | 'home'
  | 'homes'
  | 'storeIds'
  | 'shared'
  | 'works'
  | 'bases'
  | 'inbox'
  | 'activeWorks'
  | 'archivedWorks'
  | 'trashedWorks'
  | 'resources'
  | 'work'
  | 'canvases'
  | 'selected'
  | 'parent'
  | 'selectedId'
  | 'selectedWorkId'
  | 'view'
  | 'draggingResourceId'
  | 'draggingResource'
  | 'renameDrafts'
  | 'renamingResource'
  | 'renamingSurface'
  | 'isKnownStore'
  | 'storeOf'
  | 'workspaceHome'
  | 'catalogue'
  | 'hasCatalogue'
  | 'cachedDownload'
  | 'cachedVersions'
  | 'resource'
  | 'isInbox'
  | 'isShelved'
  | 'inboxFirst'
  | 'dragResource'
  | 'resourceTitle'
  | 'listedTitle'
  | 'previewRename'
  | 'cancelRename'
>

export interface WriteState {
  /** An operation is being sent, the window is starting up, or another exclusive step runs. */
  readonly busy: boolean
  /** Nothing can be changed now. */
  readonly blocked: boolean
  /** The last failure, a sentence for the person; empty when there is none. Views may set it. */
  error: string
  /** A passing remark, empty when there is none. */
  notice: string
  /** Something would be lost if the window closed now. */
  readonly unsafe: boolean
  /** Operations being sent or kept for another try, in the order of their last attempt. */
  readonly pending: readonly ContentOperation[]
  /** The ids of pending operations whose last attempt did not save. */
  readonly unsaved: ReadonlySet<string>
  /** Items that this window deleted, or whose making was refused: their tabs close. */
  readonly deletedIds: ReadonlySet<string>
  /** Items that this window moved to another Desk: their tabs close. */
  readonly movedIds: ReadonlySet<string>
  /** Something just made, whose title takes the focus with its name selected. */
  titleFocus: string | undefined
  /** An item whose text takes the focus as soon as it shows. */
  textFocus: string | undefined
  /** Whether an item is not saved yet, or is being written now: views lock it. */
  isSaving(id: string): boolean
}

export interface ApplyOptions {
  /** Where the operation goes; by default to the store of the items that it names. */
  storeId?: string
  /**
   * What this window saved since those revisions was not the person's doing, as they know it, but perhaps
   * that of another plugin: it stands in the way like any other change.
   */
  exact?: boolean
}

export interface ContentWriting {
  /** Sends commands as one operation. `revisions` replaces the baselines worked out here. */
  apply(commands: ContentCommand[], revisions?: Revisions, options?: ApplyOptions): Promise<boolean>
  /** `apply` for task commands alone. */
  applyTasks(commands: ContentCommand[], revisions: Revisions, storeId: string): Promise<boolean>
  /** `apply` for calendar commands, and for saving the task that an event plans. */
  applyCalendar(commands: ContentCommand[], revisions: Revisions, storeId: string): Promise<boolean>
  /** Tries a pending operation once more. */
  submit(operation: ContentOperation): Promise<boolean>
  /** Gives up a pending operation that did not save. */
  dismiss(operation: ContentOperation): Promise<void>
  /**
   * While an item is being made: resolves with nothing once it is saved, or with the reason why it
   * was not.
   */
  creation(id: string): Promise<string | undefined> | undefined
  /** Hears of every operation that this window saved. Answers how to stop. */
  onSave(listener: (operation: ContentOperation) => void): () => void
  /** Hears of saved operations with task commands, before `onSave` does. */
  onTaskWrite(listener: (operation: ContentOperation) => void): () => void
  /** What lies below an item within its Desk, nearest first. */
  descendants(id: string, view?: ListedContent): CatalogueResource[]
}

/** What others saved, as one read of a store's change feed gave it. */
export interface FollowedChanges {
  storeId: string
  resources: (ContentResource | ContentTombstone)[]
}

/** The window fell behind a store's feed and lists these Desks again; nothing kept of them holds. */
export interface SkippedChanges {
  storeId: string
  workIds: string[]
}

export interface ContentReading {
  /** Starts the window up, or tries again. Failures show in `error`. */
  initialize(): Promise<void>
  /** Learns which workspace stores this device holds now. */
  refreshHomes(): Promise<void>
  /** Lists the Desks of every store again, and the contents of these (by default the chosen one). */
  refresh(ids?: Iterable<string>): Promise<void>
  /** `refresh` soon, together with whatever else asks meanwhile. */
  refreshSoon(ids?: Iterable<string>): void
  /** Publishes what an announcement tells of. False when the caller has to list again. */
  follow(event: Omit<ContentAnnouncement, 'type'>): Promise<boolean>
  /**
   * The service may be back: publishes what was saved while announcements could not reach the window, and
   * sends what waits for another try.
   */
  resume(): Promise<void>
  onFollow(listener: (changes: FollowedChanges) => void): () => void
  onSkip(listener: (changes: SkippedChanges) => void): () => void
  /** Loads the contents of a Desk or base, unless they are held. */
  loadWork(id: string): Promise<void>
  /** Whether the chosen Desk's contents are on their way. */
  readonly loading: boolean
  /** Makes an item the active one of the window's tabs. */
  select(item: ContentResource): Promise<void>
  /** How often an item was selected: it rises too when that is the selected one already. */
  readonly selections: number
  /** Leaves no item active. */
  deselect(): Promise<void>
  /** Chooses the Desk that the sidebar shows. */
  chooseWork(target: WorkResource): Promise<void>
  /** What a shortcut stands for, once that is known. */
  original(shortcut: ShortcutResource): ShortcutResolution | undefined
  /** The person's own shortcuts that show in this Desk or folder. */
  overlays(placeId: string): ShortcutResource[]
  /** Whether the place that an overlay shows in can be read, once that is known. */
  placeReadable(shortcut: ShortcutResource): boolean | undefined
  download(reference: VersionReference, force?: boolean): Promise<ContentDownload>
  fileVersions(file: FileResource): Promise<FileVersion[]>
  /** Whether file versions of other devices can be had now. */
  readonly isOnline: boolean
}

export interface ContentDrafts {
  readonly drafts: ReadonlyMap<string, ContentDraft>
  /** Keeps an item's unsaved content. Call it with every change. */
  edit(resource: ContentResource, draft: ContentDraft): void
  /** Sends an item's draft; what came of it shows in `drafts`, `pending` and `error`. */
  save(resource: ContentResource): Promise<void>
  discardDraft(resource: ContentResource): Promise<void>
  /** Puts a draft over what was saved since it was begun. */
  useLatestRevision(resource: ContentResource): void
  /** Whether a Desk or anything in it has a draft. */
  hasDrafts(target: WorkResource): boolean
}

/** Something that shows at once while it is being saved. */
export interface Made {
  id: string
  saving: Promise<boolean>
}

export interface NewDesk {
  /** Given by whoever follows its `creation`. */
  id?: string
  titleMentions?: TitleMention[]
  overview?: RichDocument
  files?: { title: string; upload: FileUpload }[]
}

export interface DeskPlace {
  storeId: string
  teamspace: TeamspacePlacement
}

export interface AgentLook {
  color?: CalendarColor
  shape?: AgentShape
  finish?: AgentFinish
}

export interface NewAgent extends AgentLook {
  server: string
  /** The agent's Overview. */
  soul?: RichDocument
}

export interface DeskChanges {
  /** Makes a Desk with its first contents, and opens it once it is saved. */
  createWork(title: string, initial?: NewDesk, place?: DeskPlace): Promise<boolean>
  createAgent(title: string, initial: NewAgent): Made
  makeAgent(target: WorkResource, server: string, look: AgentLook): Promise<boolean>
  /** Changes fields of an agent's profile; one given as undefined is taken away. */
  updateAgent(target: WorkResource, change: Partial<AgentProfile>): Promise<boolean>
  setAgentLook(target: WorkResource, look: AgentLook): Promise<boolean>
  /** Takes the agent away; the Desk stays with everything in it. */
  stopAgent(target: WorkResource): Promise<boolean>
  canBecomeAgent(target: WorkResource): boolean
  archiveWork(target: WorkResource): Promise<boolean>
  /** Moves a Desk or base to the trash. */
  deleteWork(target: WorkResource): Promise<boolean>
  /** Brings something back from the archive or the trash. */
  restoreWork(target: ContentResource): Promise<boolean>
  /** Erases something in the trash for good. */
  purgeWork(target: ContentResource): Promise<boolean>
  loadTrash(): Promise<void>
}

export interface AccessChanges {
  /** A policy's record; nothing when this device can't read it. */
  policy(policyId: string, storeId: string): Promise<PolicyResource | undefined>
  /** Gives an item access rules of its own. */
  restrict(target: ContentResource, grants: ContentGrants): Promise<boolean>
  setGrants(record: PolicyResource, grants: ContentGrants): Promise<boolean>
  /** Gives an item the access of what holds it. */
  inheritAccess(target: ContentResource): Promise<boolean>
  placeWork(target: WorkResource, teamspace: TeamspacePlacement): Promise<boolean>
}

/** What `createChild` and `createUntitled` make. */
export type ChildKind = 'folder' | 'page' | 'file'

/** Containers default to where new items go: see the store's `parent`. */
export interface NoteChanges {
  /** Opens the inline rename of an item, on its own label or on the named surface. */
  startRename(id: string, surface?: string): boolean
  renameResource(
    resource: ContentResource,
    value: string,
    mentions?: readonly TitleMention[],
  ): Promise<boolean>
  setIcon(target: ContentResource, icon: ContentIcon | null): Promise<boolean>
  createChild(kind: ChildKind, title: string, container?: ContentResource): Promise<boolean>
  /** Makes an item and asks for its name; answers its id. */
  createUntitled(kind: ChildKind, container?: ContentResource): string | undefined
  createCanvas(title?: string, preset?: CanvasPreset, target?: WorkResource): Promise<boolean>
  createWorkView(source: WorkViewSource, title: string, parent: ContentResource): Made | undefined
  setWorkView(view: WorkViewResource, definition: WorkViewSettings): Promise<boolean>
  /** Answers how many of the files were saved. */
  uploadChildren(files: readonly File[], container?: ContentResource): Promise<number>
  /** Answers the shortcut's id once it is saved. */
  createShortcut(target: ContentResource, container: ContentResource): Promise<string | undefined>
  isShortcutTarget(resource: ContentResource): boolean
  deleteResource(target: ContentResource): Promise<boolean>
  deleteResources(targets: readonly ContentResource[]): Promise<boolean>
  /** `share` says that the person agreed to the access of the new place. */
  moveResource(
    target: ContentResource,
    destinationId: string,
    options?: { share?: boolean },
  ): Promise<boolean>
  moveResources(
    targets: readonly ContentResource[],
    destinationId: string,
    options?: { share?: boolean },
  ): Promise<boolean>
}

export interface WebLinkOptions {
  /** The page's title, when it is known. */
  title?: string
  /** Whether the link opens once it is saved; it does by default. */
  select?: boolean
}

export interface WebLinkChanges {
  /** Answers the link's id once it is saved. */
  createWebLink(
    address: string,
    container?: ContentResource,
    options?: WebLinkOptions,
  ): Promise<string | undefined>
  setWebLink(link: WebLinkResource, address: string): Promise<boolean>
  setWebLinkPreview(link: WebLinkResource, preview: WebLinkPreview): Promise<boolean>
  requestWebLinkPreview(id: string): void
}

/** Documents that several windows edit together. */
export interface DocumentChanges {
  documentState(id: string, stateVector?: string): Promise<DocumentState>
  updateDocument(id: string, update: string): Promise<boolean>
  /**
   * The text of an item is that of an editor from now on, which follows the shared document by itself.
   * Answers how to end that.
   */
  showDocument(id: string, editorState: () => string): () => void
  /** Names an editor that writes in an item, and how it saves all of that. Answers how to end it. */
  writeDocument(id: string, save: () => Promise<boolean>): () => void
  /**
   * Has the editors of this window save what is written in these items, and in everything below them. Answers
   * whether that worked.
   */
  saveDocuments(items: readonly ContentResource[]): Promise<boolean>
  /** The journal key of the updates that one window has not had confirmed. */
  documentUpdateKey(id: string, session: string): string
  /** Every window's unconfirmed updates, those of closed windows too. */
  keptDocumentUpdates(id: string): Promise<[key: string, value: unknown][]>
  keepDocumentUpdate(key: string, update?: string): Promise<void>
  /** Removes what another window left, unless that has written on there meanwhile. */
  releaseDocumentUpdate(key: string, update: string): Promise<void>
}

export interface ContentNavigation
  extends
    StoreView,
    WriteState,
    ContentWriting,
    ContentReading,
    ContentDrafts,
    DeskChanges,
    AccessChanges,
    NoteChanges,
    WebLinkChanges,
    DocumentChanges {
  /** For stores and brokers that send read requests of their own. */
  readonly bridge: ContentBridge
}
