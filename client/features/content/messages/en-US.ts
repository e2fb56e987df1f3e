/** The content feature's English texts. */

const unsavedIn = (isFolder: boolean) => (isFolder ? 'in this folder' : 'to this resource')

export const english = {
  inbox: 'General',
  overview: 'Overview',
  canvas: 'Canvas',
  navigation: {
    draftNotRetained: (reason: string) =>
      `Draft not retained on this device. Keep this window open. ${reason}`,
    retrying: (reason: string) => `Not saved yet: ${reason} Zarvo retries automatically.`,
    kept: (reason: string) =>
      `Not saved yet: ${reason} Your change is kept on this device and retried automatically.`,
    earlierSaving: (title: string) =>
      `An earlier change to ${title} hasn’t saved yet, so this one wasn’t made. Try again once it saves.`,
    untitled: 'Untitled',
    webLinkInvalid: 'Enter an http or https address.',
    earlierRejected: (count: number, reason: string) =>
      `Saved on this device. ${count === 1 ? 'An earlier change was' : `${count} earlier changes were`} not saved: ${reason}`,
    dismissed: 'Change discarded',
    draftsBeforeDeleting: (isFolder: boolean) =>
      `Save or discard unsaved changes ${unsavedIn(isFolder)} before deleting it.`,
    draftsBeforeMoving: (isFolder: boolean) =>
      `Save or discard unsaved changes ${unsavedIn(isFolder)} before moving it.`,
    workDrafts: 'Save or discard this Desk’s unsaved drafts before deleting it.',
    baseDrafts: 'Save or discard the unsaved drafts of this base’s records before deleting it.',
    purged: 'Desk permanently deleted',
    canvasTitle: (number: number) => `Page ${number}`,
    notUploaded: (name: string, reason: string, others: number) => {
      const rest = [
        '',
        ' 1 other file wasn’t added either.',
        ` ${others} other files weren’t added either.`,
      ]
      return `“${name}” wasn’t added: ${reason}${rest[Math.min(others, 2)]}`
    },
    fileElsewhere: (problem?: string): string => {
      if (problem === 'offline') {
        return 'This file isn’t on this device yet. Connect to the internet to download it.'
      }
      return problem === 'not-in-cloud'
        ? 'This file isn’t on this device yet, and the device that added it hasn’t uploaded it. Try again once that device syncs.'
        : 'This file isn’t on this device.'
    },
  },
  files: {
    tooLarge: 'Choose a file up to 16 MiB.',
    interrupted: 'Upload reading was interrupted.',
  },
  work: {
    contentUnavailable: 'Desk content is unavailable.',
  },
}
