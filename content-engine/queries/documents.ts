/** The shared documents that windows open for writing. */

import {
  SHARED_PAGE_FORMAT,
  SHARED_TEXT_FORMAT,
} from '@zarvo/contracts/daemon/content/shared-documents'
import { canBeShared, missingFrom, sharedDocument } from '../documents/index.ts'
import { invalid } from '../refusal.ts'
import { goneSince, type Queries, readable } from './reading.ts'

/**
 * Hands out the state of an item's shared document in base64, once the item has proved readable,
 * not deleted and fit for sharing. These checks come before `sharedDocument`, which may make the
 * document.
 */
export const documentQueries: Queries<'document-state'> = {
  'document-state'(reading, { storeId, id, stateVector }) {
    const item = readable(reading, { storeId, resourceId: id })
    if (goneSince(reading, item) !== undefined) throw invalid('This item was deleted.')
    if (!canBeShared(item)) throw invalid('This can’t be written in together.')
    const state = sharedDocument(reading.file, item)
    // Without a state vector the caller gets the whole state, otherwise what `missingFrom` finds
    // lacking.
    const lacking =
      stateVector === undefined ? state : missingFrom(state, Buffer.from(stateVector, 'base64'))
    return {
      format: item.kind === 'file' ? SHARED_TEXT_FORMAT : SHARED_PAGE_FORMAT,
      state: Buffer.from(lacking).toString('base64'),
      revision: item.revision,
    }
  },
}
