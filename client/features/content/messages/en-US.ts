/** The content feature's English texts. */
import type { ContentKind } from '@zarvo/content-domain/resources'

/**
 * Shared by navigation.webLinkInvalid and webLink.invalid, so that a bad address gets the same
 * answer in both places.
 */
const ADDRESS_INVALID = 'Enter an http or https address.'

/**
 * Holds the kinds whose identifier is not what people say. A kind left out is shown by its
 * identifier, which suits 'folder' and 'file'; a new kind with a hyphen in its identifier needs an
 * entry, or the hyphenated form lands in a sentence.
 */
const NOUNS: Partial<Record<ContentKind, string>> = {
  page: 'note',
  canvas: 'canvas page',
  'work-view': 'view',
  'web-link': 'web link',
}
/** What people call an item of a kind, within a sentence. */
const noun = (kind: ContentKind) => NOUNS[kind] ?? kind

/** What they call it at the beginning of one. */
const HEADED: Partial<Record<ContentKind, string>> = {
  folder: 'Folder',
  file: 'File',
  'web-link': 'Web link',
  canvas: 'Canvas page',
  'work-view': 'View',
}

/**
 * The preposition belongs to the phrase because it differs: changes are “in this folder” but “to
 * this resource”. The two drafts messages below put it straight after “unsaved changes”.
 */
const unsavedIn = (isFolder: boolean) => (isFolder ? 'in this folder' : 'to this resource')
/**
 * The web link and move texts both take this function under their own topLevel key, so the first
 * choice in either folder list can read alike: “Launch (top level)”.
 */
const topLevel = (desk: string) => `${desk} (top level)`

export const english = {
  inbox: 'General',
  overview: 'Overview',
  canvas: 'Canvas',
  deleteError: 'Delete',
  icon: {
    label: 'Icon',
    change: 'Change icon',
  },
  search: {
    groups: {
      docs: 'Notes & Files',
      tasks: 'Tasks',
      events: 'Events',
      records: 'Records',
    },
    repeats: 'Repeats',
  },
  eventNotes: {
    journal: 'Journal',
    event: 'Event',
    events: 'Events',
    untitled: 'Event',
    meetings: 'Meetings',
    bothWritten:
      'This note is in the Desk’s Meetings already, and was changed there. Both stay as they are.',
  },
  saveStatus: {
    menu: 'Changes not saved',
    /** `shown` is the count as the interface language writes it. */
    label: (count: number, shown: string) =>
      count === 1 ? '1 change not saved' : `${shown} changes not saved`,
    kept: 'They stay on this device, and Zarvo keeps trying to save them',
    unkept: 'Not kept on this device yet: keep Zarvo open',
    group: 'Not saved',
    kinds: {
      create: 'New',
      edit: 'Edit',
      delete: 'Delete',
      rename: 'Rename',
      move: 'Move',
    },
    itemActions: (title: string) => `What to do with ${title}`,
    retry: 'Try again',
    discard: 'Discard change…',
    discardTitle: 'Discard change',
    discardBody: 'This change won’t be saved, and what it changed goes back to how it was.',
    discardConfirm: 'Discard',
  },
  navigation: {
    // The reason closes the text as a sentence of its own, so it needs its own capital and full
    // stop.
    draftNotRetained: (reason: string) =>
      `Draft not retained on this device. Keep this window open. ${reason}`,
    // The reason stands between the colon and another sentence, so it has to end with its own full
    // stop: “Timed out.” gives “Not saved yet: Timed out. Zarvo retries automatically.”
    retrying: (reason: string) => `Not saved yet: ${reason} Zarvo retries automatically.`,
    kept: (reason: string) =>
      `Not saved yet: ${reason} Your change is kept on this device and retried automatically.`,
    // The counterpart of kept for a change that is not on the device yet. Closing the app could
    // lose it, which is why this text asks to keep Zarvo open and kept does not; mixing them up
    // would give a false assurance.
    unkept: (reason: string) =>
      `Not saved yet: ${reason} Your change isn’t kept on this device yet: keep Zarvo open. It is retried automatically.`,
    earlierSaving: (title: string) =>
      `An earlier change to ${title} hasn’t saved yet, so this one wasn’t made. Try again once it saves.`,
    untitled: 'Untitled',
    webLinkInvalid: ADDRESS_INVALID,
    // Two results in one text: the present change is on the device, while earlier ones failed for
    // the given reason. A count of 1 is written in words, and other counts as digits: 3 gives “3
    // earlier changes were not saved”.
    earlierRejected: (count: number, reason: string) =>
      `Saved on this device. ${count === 1 ? 'An earlier change was' : `${count} earlier changes were`} not saved: ${reason}`,
    dismissed: 'Change discarded',
    draftsBeforeDeleting: (isFolder: boolean) =>
      `Save or discard unsaved changes ${unsavedIn(isFolder)} before deleting it.`,
    draftsBeforeMoving: (isFolder: boolean) =>
      `Save or discard unsaved changes ${unsavedIn(isFolder)} before moving it.`,
    // After this both items exist, and the copy lacks the latest change. The order of the advice
    // matters: the copy is deleted first, then the original, which has the change, is moved again.
    changedWhileMoving: (name: string) =>
      `“${name}” was changed while it was copied, so the original stays too. Delete the copy and move it again.`,
    workDrafts: 'Save or discard this Desk’s unsaved drafts before deleting it.',
    baseDrafts: 'Save or discard the unsaved drafts of this base’s records before deleting it.',
    purged: 'Desk permanently deleted',
    canvasTitle: (number: number) => `Page ${number}`,
    // Names one file with its reason and sums up the rest; `others` leaves the named file out of
    // the count. With three failed files the caller passes 2.
    notUploaded: (name: string, reason: string, others: number) => {
      // The position in the list is the number of other files, with the last entry serving for two
      // or more, so the order must stay. The entries begin with a space because they follow the
      // reason directly, and the first is empty so that a single failure adds nothing.
      const rest = [
        '',
        ' 1 other file wasn’t added either.',
        ` ${others} other files weren’t added either.`,
      ]
      // Math.min keeps the index within the list: 0 adds nothing, 1 takes the singular, and 5
      // becomes index 2, whose text still says 5. `others` must be a whole number from 0 up, since
      // another value finds no entry and “undefined” would be shown.
      return `“${name}” wasn’t added: ${reason}${rest[Math.min(others, 2)]}`
    },
    // Two problems have advice of their own, because the user can do something about them:
    // connect, or wait for the other device to sync. A missing or unknown problem falls through to
    // the plain statement, so new codes still give a readable text.
    fileElsewhere: (problem?: string): string => {
      if (problem === 'offline') {
        return 'This file isn’t on this device yet. Connect to the internet to download it.'
      }
      return problem === 'not-in-cloud'
        ? 'This file isn’t on this device yet, and the device that added it hasn’t uploaded it. Try again once that device syncs.'
        : 'This file isn’t on this device.'
    },
  },
  status: {
    saving: 'Saving…',
    attention: 'Needs attention',
    retaining: 'Retaining draft… Keep this window open.',
    retained: 'Draft retained on this device',
    saved: 'Saved on this device',
  },
  presence: {
    otherWindow: 'Another window',
  },
  files: {
    tooLarge: 'Choose a file up to 16 MiB.',
    interrupted: 'Upload reading was interrupted.',
  },
  commentAgents: {
    zarvo: 'Zarvo Agent',
  },
  work: {
    unavailable: 'This Desk’s content is unavailable.',
    contentUnavailable: 'Desk content is unavailable.',
    enablePlugin: 'Enable the plugin that shows this content to open it.',
    task: 'Task',
    enableTasks: 'Enable Tasks to open tasks.',
    plugin: 'Plugin',
    linkUnavailable:
      'Zarvo can’t open this link: it is for something this account can’t see, or its workspace hasn’t reached this device yet.',
    commentGone: 'The comment this link points to is gone; this is what it was on.',
  },
  workspace: {
    workOverview: (title: string) => `${title} · Overview`,
    remoteTab: (title: string, environment: string) => `${title} · ${environment}`,
    unavailable: 'Content unavailable',
    tabs: 'Open tabs',
    home: 'Home',
    tabActions: 'Tab actions',
    noDesk: 'Open a Desk before opening plugin views.',
  },
  panel: {
    editor: 'Desk content editor',
    welcome: 'Welcome',
    welcomeTitle: 'Your work starts here',
    welcomeDescription:
      'A Desk is a unit of work, like a sales opportunity, a customer or a launch project. It holds everything that serves it: an Overview, docs, files, canvases, and the agents working on it.',
    unavailableTitle: 'This Desk is unavailable',
    firstTitle: 'Create your first Desk',
    unavailableDescription:
      'It may have been moved, archived, or not loaded yet. Retry, open another Desk, or start a new one.',
    firstDescription:
      'Name what you are working toward. You can rename it and outline its goal in Overview next.',
    workTitle: 'Desk title',
    workPlaceholder: 'e.g. Launch the pricing page',
    createWork: 'Create Desk',
    retryLoading: 'Retry loading',
    orOpen: 'Or open',
    savedHere: 'Only me · Saved on this device',
    syncedHere: 'Only me · Synced across your devices',
    loadingLabel: 'Loading content',
    loading: 'Loading content…',
    unavailable: 'Content unavailable',
    unavailableHint:
      'The saved reference is retained. Refresh or choose a resource from Notes & Files.',
    refreshContent: 'Refresh content',
  },
  tree: {
    newPage: 'New note',
    newFile: 'New file',
    newFolder: 'New folder',
    newWebLink: 'New web link',
    copyAddress: 'Copy address',
    upload: 'Upload file',
    refresh: 'Refresh',
    rename: 'Rename',
    move: 'Move to…',
    delete: 'Delete',
    newIn: (title: string) => `New in ${title}`,
    options: (title: string) => `Options for ${title}`,
    new: 'New',
    moreOptions: 'More options',
    // Kinds without an entry in HEADED are called “Note”, unlike noun(), which falls back to the
    // identifier. That suits 'page'; another kind needs an entry, or its menu is labelled as a
    // note's.
    resourceOptions: (kind: ContentKind, title: string) =>
      `${HEADED[kind] ?? 'Note'} options for ${title}`,
    loading: (title: string) => `Loading ${title}…`,
    uploadTo: (title: string) => `Upload file to ${title}`,
    // noun() supplies the word: 'page' gives “Delete note”, and 'folder', which has no entry in
    // NOUNS, gives “Delete folder”.
    deleteTitle: (kind: ContentKind) => `Delete ${noun(kind)}`,
    /** These two follow the item's name. */
    deleteFolder:
      'and everything in it will be deleted. Open tabs close, and canvas cards that reference them show as unavailable.',
    // The text starts in lower case with a verb or “and”, since the item's name comes before it.
    // Folders have deleteFolder instead, because their contents go too.
    deleteResource: (kind: ContentKind): string => {
      // A canvas takes its own cards along but not what they refer to, so this text says that
      // documents and files are kept.
      if (kind === 'canvas') {
        return 'and its canvas cards will be deleted. Referenced documents and files are kept.'
      }
      // A view lists items that live elsewhere, so its text says they stay. The remaining kinds
      // share the last text, which warns about open tabs and canvas cards.
      return kind === 'work-view'
        ? 'will be deleted for everyone. What it lists stays where it is.'
        : 'will be deleted. Open tabs close, and canvas cards that reference it show as unavailable.'
    },
    // A whole sentence, unlike the two texts above, so it can stand after them. It is worded for
    // an original reached from outside its own Desk.
    deleteFromHome: (desk: string) =>
      `This is the original, in ${desk}: deleting it here deletes it there.`,
    shortcut: 'Shortcut',
    shortcutOptions: (title: string) => `Shortcut options for ${title}`,
    unavailable: 'Unavailable',
    originalDeleted: 'Original deleted',
    shownAbove: 'Shown above',
    open: 'Open',
    addShortcut: 'Add shortcut to…',
    showOriginal: 'Show original',
    removeShortcut: 'Remove shortcut',
    onlyYou: 'Only you see this shortcut',
    cut: 'Cut',
    copy: 'Copy',
    paste: 'Paste',
    pasteShortcut: 'Paste shortcut',
    selected: (count: number) => `${count} selected`,
    selectionOptions: (count: number) => `Options for ${count} selected items`,
    select: 'Select',
    done: 'Done',
    // The wording is plural whatever the count; deleteTitle has the one for a single item.
    deleteMany: (count: number) => `Delete ${count} items`,
    deleteManyBody:
      'They will be deleted, folders with everything in them. Open tabs close, and canvas cards that reference them show as unavailable. Shortcuts among them are removed, and their originals stay.',
    /** `desks` lists the Desks' names. */
    deleteManyHome: (desks: string) =>
      `Some are originals that live in ${desks}: deleting them here deletes them there.`,
  },
  webLink: {
    heading: 'New web link',
    address: 'Address',
    placeholder: 'Paste a web address, such as figma.com/design/…',
    hint: 'It shows here named after its page, and opens in its own tab.',
    add: 'Add',
    cancel: 'Cancel',
    invalid: ADDRESS_INVALID,
    open: 'Open',
    openHint: 'Open in your system browser',
    noViewer: 'Turn on the Browser in Settings → Plugins to open web links inside Zarvo.',
    label: (title: string) => `Web link: ${title}`,
    saveHeading: 'Save to Desk',
    saveHint:
      'Keep this page in a Desk as a web link. It opens in its own tab, with the Browser’s sign-ins.',
    desk: 'Desk',
    deskLabel: 'Save in Desk',
    folder: 'Folder',
    folderLabel: 'Save in folder',
    topLevel,
    loadingFolders: 'Loading folders…',
    save: 'Save',
  },
  clipboard: {
    /** The name of the n-th copy. */
    copyName: (name: string, n: number) => (n === 1 ? `${name} (copy)` : `${name} (copy ${n})`),
    gone: 'What you copied is no longer available.',
    shortcutInside: 'A shortcut here would only show itself.',
    widerTitle: (place: string) => `Paste a copy in ${place}?`,
    // The place is named as the source of the copy's access, because the copy does not keep the
    // original's. The name is set in without quotation marks, so the caller decides how it looks.
    widerBody: (name: string, place: string) =>
      `The copy of ${name} takes the access of ${place}, which may include people who can’t open the original.`,
    widerConfirm: 'Paste copy',
    widerBodyMany: (count: number, place: string) =>
      `The copies of ${count} items take the access of ${place}, which may include people who can’t open the originals.`,
    widerConfirmMany: 'Paste copies',
  },
  move: {
    current: 'current',
    topLevel,
    desk: 'Desk',
    label: (name: string) => `Move ${name}`,
    heading: (name: string) => `Move “${name}”`,
    // Worded for when there is no other Desk to choose: 'web-link' reads “Create another Desk to
    // move this web link into it.”
    noOwners: (kind: ContentKind) => `Create another Desk to move this ${noun(kind)} into it.`,
    keeps: (kind: ContentKind) => {
      // Begins with a comma and leaves the full stop to the sentence below, which therefore ends
      // properly with or without it. 'page' gives “The note keeps its identity, links and canvas
      // references.”, and 'folder' adds “, and its contents move with it” before the stop.
      const contents = kind === 'folder' ? ', and its contents move with it' : ''
      return `The ${noun(kind)} keeps its identity, links and canvas references${contents}.`
    },
    owner: 'Desk',
    ownerLabel: 'Move to Desk',
    folder: 'Folder',
    folderLabel: 'Move to folder',
    loadingFolders: 'Loading folders…',
    noFolder: 'No other folder here',
    cancel: 'Cancel',
    move: 'Move',
    error: 'Move',
    shortcutLabel: (name: string) => `Add a shortcut to ${name}`,
    shortcutHeading: (name: string) => `Add a shortcut to “${name}”`,
    shortcutGrants:
      'It shows the original here, live, and grants nothing: only people who can read the original see it.',
    shortcutOwnerLabel: 'Add the shortcut in Desk',
    shortcutFolderLabel: 'Add the shortcut in folder',
    addShortcut: 'Add shortcut',
    headingMany: (count: number) => `Move ${count} items`,
    keepsMany:
      'They keep their identity, links and canvas references, and folders take their contents along.',
    shortcutHeadingMany: (count: number) => `Add shortcuts to ${count} items`,
    confirmTitle: (place: string) => `Move to ${place}?`,
    // For a move that changes who has access while the item stays the same one. It names both
    // sides, those who gain sight of it and those who lose it; the place appears twice, so it must
    // read well in mid-sentence.
    shareBody: (name: string, place: string) =>
      `“${name}” will take the access of ${place}: people who can open ${place} will see it, and people who could only see it where it is now won’t.`,
    shareBodyMany: (count: number, place: string) =>
      `${count} items will take the access of ${place}: people who can open ${place} will see them, and people who could only see them where they are now won’t.`,
    // For a move between Personal and a workspace, which is a copy followed by putting the
    // original in the trash. It has to say what does not come along, namely comments, history, and
    // links or shortcuts, because shareBody promises no such loss.
    transferBody: (name: string, place: string) =>
      `Personal and each workspace keep their own content, so “${name}” is copied into ${place} and the original goes to the trash, where you can restore it. Comments, history, and links or shortcuts to the original stay with it.`,
    // The plural of transferBody, with a count in place of the name. The two state the same
    // consequences, so a change to one belongs in the other as well.
    transferBodyMany: (count: number, place: string) =>
      `Personal and each workspace keep their own content, so ${count} items are copied into ${place} and the originals go to the trash, where you can restore them. Comments, history, and links or shortcuts to the originals stay with them.`,
    // A separate sentence because transferBody speaks of copying and the trash but not of who can
    // open the copy.
    transferShared: (place: string) => `People who can open ${place} will have access.`,
    refused: {
      inside: 'A folder can’t move inside itself.',
      fixed:
        'This shortcut shows only to you, in its place. Remove it and add one where you want it.',
      unsupported: 'Canvas pages can’t move to Personal or another workspace yet.',
    },
  },
}
