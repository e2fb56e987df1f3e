/**
 * The methods by which a device works with files of one of the person's servers: over a relay
 * channel, or for this computer through its own local service. Only the server decides what a
 * request may reach; nothing outside the named folder is ever listed, read or written.
 */

export const FILE_CHANNEL_METHODS = {
  places: 'files.places',
  pinned: 'files.pinned',
  list: 'files.list',
  find: 'files.find',
  read: 'files.read',
  chunk: 'files.chunk',
  upload: 'files.upload',
  save: 'files.save',
} as const

/**
 * What every channel does with a value too large for one frame. An answer is kept as its JSON text and
 * read in parts, each small enough in UTF-8 to fit a frame; an upload comes in pieces.
 */
export const TRANSFER_LIMITS = {
  /** UTF-8 bytes of JSON text of the largest answer that goes in one frame. */
  inlineBytes: 192 * 1024,
  /** UTF-16 units of one part. */
  partUnits: 60_000,
  /** Bytes of the largest answer that is kept. */
  stagedBytes: 4 * 1024 * 1024,
  /** Answers kept at once for one device. */
  transfers: 8,
  transferMs: 120_000,
  /** Uploads that one device holds open at once. */
  uploads: 2,
  uploadMs: 120_000,
} as const

export const FILE_CHANNEL_LIMITS = {
  ...TRANSFER_LIMITS,
  /** Entries of one folder listing. */
  entries: 2000,
  /** UTF-8 bytes of a text file that may be read or saved. */
  textBytes: 1024 * 1024,
  imageBytes: 2 * 1024 * 1024,
  /** UTF-16 units of a folder or of a path in it. */
  pathUnits: 4096,
} as const

/** An answer kept for reading in parts; it stands where the answer itself would. */
export interface StagedAnswer {
  transfer: string
}

export interface StagedPart {
  chunk: string
  /** Where the next part begins, or null after the last. */
  next: number | null
}

/** Whether a reply only names an answer that must be read in parts. */
export function isStagedAnswer(reply: unknown): reply is StagedAnswer {
  return (
    typeof reply === 'object' &&
    reply !== null &&
    'transfer' in reply &&
    typeof reply.transfer === 'string'
  )
}

export interface RemoteFilePlaces {
  home: string
  /** Where new sessions and terminals start. */
  agents: string
  /** Folders once connected to Desks, offered as pins until a device confirms them. */
  converted?: string[]
}

/** A folder of a server, and a path in it with `/` as separator; an empty path is the folder. */
export interface RemoteFileTarget {
  folder: string
  path: string
}

export interface RemoteFileEntry {
  kind: 'directory' | 'file'
  name: string
  path: string
}

export interface RemoteFileListing {
  entries: RemoteFileEntry[]
  truncated?: boolean
}

/** The paths below a folder, for a search that the device ranks itself. */
export interface RemoteFileSnapshot {
  directory: string
  entries: { path: string; kind?: RemoteFileEntry['kind'] }[]
  truncated: boolean
}

export type RemoteFile =
  | { kind: 'text'; text: string; revision: string }
  | { kind: 'image'; mediaType: string; base64: string }
  | { kind: 'unreadable'; size: number; reason: 'too-large' | 'not-text' }

/** Why a server refused a request about a file. */
export type RemoteFileCause =
  | 'unavailable'
  | 'not-found'
  | 'outside'
  | 'not-a-folder'
  | 'not-a-file'
  | 'too-large'
  | 'not-text'
  | 'changed'

/** One piece of a text that is too long for the frame of its save; places count UTF-16 units. */
export interface RemoteFileUpload {
  upload: string
  offset: number
  size: number
  text: string
}

/** What each method takes and answers. */
export interface FileChannelCalls {
  'files.places': { params: Record<string, never>; answer: RemoteFilePlaces }
  'files.pinned': { params: { paths: string[] }; answer: Record<string, never> }
  'files.list': { params: RemoteFileTarget; answer: RemoteFileListing }
  'files.find': { params: { folder: string }; answer: RemoteFileSnapshot }
  'files.read': { params: RemoteFileTarget; answer: { file: RemoteFile } }
  'files.chunk': { params: { transfer: string; offset: number }; answer: StagedPart }
  'files.upload': { params: RemoteFileUpload; answer: { received: number } }
  'files.save': {
    params: RemoteFileTarget & { revision: string } & ({ source: string } | { upload: string })
    answer: { revision: string }
  }
}

/** A malformed request; the server answers it with the channel's `invalid` error. */
export class FileChannelRejection extends Error {
  readonly code = 'invalid'
}

const fullPath = /^(?:~$|~\/|\/|[A-Za-z]:[\\/]|\\\\)/

/** Checks a folder that the person typed; whether it exists is the server's to say. */
export function remoteFileFolder(value: unknown): string {
  if (
    typeof value !== 'string' ||
    value === '' ||
    value.length > FILE_CHANNEL_LIMITS.pathUnits ||
    value.includes('\0')
  ) {
    throw new FileChannelRejection('Choose a folder on the server.')
  }
  if (!fullPath.test(value)) {
    throw new FileChannelRejection('Choose a folder on the server by its full path.')
  }
  return value
}
