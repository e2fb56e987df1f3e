/** Why something could not be done with a file, with the cause that other devices word themselves. */

import { Refusal } from '@zarvo/basics/refusal'
import type { RemoteFileCause } from '@zarvo/contracts/daemon/content/file-channel'

const SENTENCES: Record<RemoteFileCause, string> = {
  unavailable: 'This folder isn’t on this computer.',
  'not-found': 'This file or folder isn’t there anymore.',
  outside: 'This path leaves its folder.',
  'not-a-folder': 'This is a file, not a folder.',
  'not-a-file': 'This isn’t a file that can be opened.',
  'too-large': 'The file is too large.',
  'not-text': 'Only text files can be edited.',
  changed: 'This file changed on its computer.',
}

export class FileRefusal extends Refusal {
  readonly code: RemoteFileCause

  constructor(code: RemoteFileCause) {
    super(SENTENCES[code])
    this.code = code
  }
}

const CAUSES: Record<string, RemoteFileCause> = {
  ENOENT: 'not-found',
  ENOTDIR: 'not-a-folder',
  EISDIR: 'not-a-file',
  ENXIO: 'not-a-file',
  ELOOP: 'outside',
}

const REASONS: Record<string, string> = {
  EACCES: 'You don’t have permission to do this here.',
  EPERM: 'You don’t have permission to do this here.',
  EROFS: 'This disk can only be read.',
  ENOSPC: 'The disk is full.',
  EDQUOT: 'The disk is full.',
  ENAMETOOLONG: 'This name is too long.',
}

/** What the file system refuses, as the person may hear of it; everything else stays what it is. */
export function explained(failure: unknown): unknown {
  const code = errorCode(failure)
  if (code === undefined || failure instanceof Refusal) return failure
  const cause = CAUSES[code]
  if (cause) return new FileRefusal(cause)
  return new Refusal(REASONS[code] ?? `The disk doesn’t allow this (${code}).`)
}

/** The file system's own name for a failure. */
export function errorCode(failure: unknown): string | undefined {
  if (!(failure instanceof Error) || !('syscall' in failure) || !('code' in failure)) return
  return String(failure.code)
}
