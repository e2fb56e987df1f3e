/** The English texts of the content panels. */

/** What a new note is made from. */
export type NotePlace = 'work' | 'page' | 'folder'

/**
 * createHint sets these phrases in the middle of a sentence, after “Zarvo creates it”, so they
 * start in lower case and carry no full stop. Because the type is a full Record, a new NotePlace
 * does not compile until it has a phrase here.
 */
const PLACES: Record<NotePlace, string> = {
  work: 'in this Desk',
  page: 'beside this note',
  folder: 'in this folder',
}

/**
 * Entries are finished strings, or functions where the wording depends on a value. Turning one
 * form into the other breaks the code that reads it, and the object is handed to defineMessages
 * beside its Portuguese counterpart.
 */
export const english = {
  readOnly: 'Read-only',
  moveTo: 'Move to…',
  addShortcut: 'Add shortcut to…',
  rename: 'Rename',
  delete: 'Delete',
  refresh: 'Refresh',
  cancel: 'Cancel',
  close: 'Close',
  contentResource: 'Content resource',
  review: {
    changed: 'Review changed content',
    useDraft: 'Use my draft with this revision',
  },
  details: {
    title: 'Resource details',
    // The flag changes just the part after the dot: true reads “Audience: Only me · Inherited from
    // parent”. “Only me” is fixed text and is not worked out from any policy.
    audience: (isInherited: boolean) =>
      `Audience: Only me · ${isInherited ? 'Inherited from parent' : 'Personal policy'}`,
    id: 'Resource ID:',
  },
  document: {
    save: 'Save document',
    quoteMissing: 'The quoted text is no longer in this document.',
    comment: 'Comment',
    commentHint: 'Comment on the selected text',
    // Covers a half-finished result: the note exists by now, but no link points at it. So the text
    // names the new note and gives the two ways to link it by hand, the same “[[” and “@” that the
    // placeholder offers.
    linkChanged: (title: string) =>
      `Created “${title}”, but the link changed before it could point there. Link it with [[ or @.`,
    toolbar: 'Document toolbar',
    mode: 'Document mode',
    sourceReadOnly: 'Read-only rich-document JSON. Edit the document in Live Preview.',
    readingReadOnly: 'Reading Mode is read-only.',
    revisionHint: (revision: number) => `Current saved resource revision: ${revision}`,
    revision: (revision: number) => `Revision ${revision}`,
    options: 'Document options',
    // The status arrives already worded and is set in unchanged, so it has to be in the interface
    // language before it gets here.
    optionsHint: (status: string) => `Document options · ${status}`,
    audience: (status: string) => `Only me · ${status}`,
    source: 'Document source (JSON)',
    overview: 'Desk overview',
    overviewContent: 'Overview content',
    pageContent: 'Note content',
    title: 'Note title',
    folderTitle: 'Folder name',
    deskTitle: 'Desk name',
    addIcon: 'Add icon',
    agentTitle: 'Agent name',
    folderContent: 'Folder content',
    placeholder: 'Start writing, type / for blocks, or @ or [[ to link…',
    /** While nothing can be linked to. */
    placeholderPlain: 'Start writing, or type / for blocks…',
    linkTo: 'Link to',
    people: {
      people: 'People',
      others: "Can't see this yet",
      cannotSee: "Can't see this",
    },
    latest: 'Latest saved content:',
    latestDocument: 'Latest saved document',
    reviewBoth: 'Review both versions and dismiss any failed request before saving.',
    createLinked: 'New linked note',
    createHeading: (title: string) => `Create “${title}”?`,
    // The place picks a phrase from PLACES: 'folder' gives “Zarvo creates it in this folder and
    // points the link at it.”
    createHint: (place: NotePlace) =>
      `No note has this title yet. Zarvo creates it ${PLACES[place]} and points the link at it.`,
    createPage: 'Create note',
  },
  file: {
    previousVersion: 'Previous version · Read-only',
    savedVersion: 'Saved version · Read-only · Your draft is retained',
    tooLarge: 'Over 1 MiB · Read-only',
    pdfPreview: 'PDF Preview',
    audioPreview: 'Audio Preview',
    videoPreview: 'Video Preview',
    filePreview: 'File Preview',
    preview: (title: string) => `Preview ${title}`,
    conflict:
      'This file has a newer content revision. Your draft is retained. Review the latest version before saving.',
    pdf: (title: string) => `PDF preview · ${title}`,
    noPreview: 'No preview is available for this binary format.',
    download: 'Use More options → Download file to open it in another application.',
  },
  panel: {
    retaining: 'Retaining draft… Keep this window open.',
    retained: 'Draft retained on this device · Not saved to content',
    saveFile: 'Save file',
    unsaved: 'Unsaved',
    downloadFile: 'Download file',
    replaceFile: 'Replace file',
    renameFile: 'Rename file',
    fileVersions: 'File versions',
    unavailableLabel: 'Unavailable content',
    showDraft: 'Show my draft',
    showSaved: 'Show saved content',
    reviewBoth: 'Review both versions before saving. Dismiss any failed request first.',
    fileVersion: 'File version',
    // The size is written as a plain byte count, with no rounding or digit grouping: (3, 2048)
    // reads “Version 3 · 2048 bytes”.
    versionOption: (number: number, size: number) => `Version ${number} · ${size} bytes`,
    // Size comes before number here, while versionOption takes number first. Both are numbers, so
    // the compiler does not notice a swap: ('text/plain', 2048, 3) reads “text/plain · 2048 bytes
    // · Version 3”.
    versionHint: (mediaType: string, size: number, number: number) =>
      `${mediaType} · ${size} bytes · Version ${number}`,
    version: (number: number) => `Version ${number}`,
    moreOptions: 'More options',
    moreOptionsHint: (status: string) => `More options · ${status}`,
    fileActions: 'File actions',
  },
}
