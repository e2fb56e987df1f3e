import { rm } from 'node:fs/promises'

/**
 * Takes a folder away with all that is in it. Programs that have just ended may still write their last
 * words there, so each further attempt begins anew, which the synchronous way does not.
 */
export const eraseFolder = (folder: string): Promise<void> =>
  rm(folder, { recursive: true, force: true, maxRetries: 15 })
