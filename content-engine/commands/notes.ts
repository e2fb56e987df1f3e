/** Folders and notes with what is written in them. */

import type { FolderResource, PageResource } from '@zarvo/content-domain/resources'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers } from '../apply/transaction.ts'
import { isBlank, rewriteRichDocument } from '../documents/index.ts'
import { invalid } from '../refusal.ts'
import { placeIn } from './places.ts'

export const noteCommands: CommandHandlers<'create-folder' | 'create-page' | 'set-page'> = {
  'create-folder'(transaction, { id, parentId, title, titleMentions }) {
    transaction.create<'folder'>({
      id,
      kind: 'folder',
      ...placeIn(transaction, parentId, 'folder'),
      ...storedTitle(title, titleMentions),
    })
  },

  'create-page'(transaction, command) {
    const { id, parentId, title, titleMentions, document, ruzavures, fields, event } = command
    const place = placeIn(transaction, parentId, 'page')
    // Naming the policy of the place is the same as naming none: the note counts as taking its
    // parent's and changes along with it.
    const { policyId = place.policyId } = command
    if (policyId !== place.policyId) {
      if (transaction.find(policyId)?.kind !== 'policy') {
        throw invalid('The access chosen for this note isn’t here any more.', 'policy-mismatch')
      }
      // `placeIn` has asked for editing rights in the container only. A policy chosen apart from
      // it needs them too.
      transaction.require({ policyId }, 'editor')
    }
    // `policyId` and `policySource` must come after `place`, whose own values they replace.
    // Ruzavures and fields are stored unjudged, since `checkRecords` looks at them once the
    // operation is through.
    transaction.create<'page'>({
      id,
      kind: 'page',
      ...place,
      policyId,
      policySource: policyId === place.policyId ? 'parent' : 'own',
      ...storedTitle(title, titleMentions),
      document,
      ...(ruzavures && { ruzavures }),
      ...(fields && { fields }),
      ...(event && { event }),
    })
  },

  'set-page'(transaction, { id, document }) {
    const item = transaction.rewrite(id, 'page', 'folder')
    keepDocument(item, rewriteRichDocument(transaction.documents, item, document))
  },
}

/** A folder that says nothing is as one in which nobody ever wrote, in every copy of the store. */
export function keepDocument(item: PageResource | FolderResource, document: RichDocument): void {
  // Only folders lose a blank document. A page keeps its own, so `document` is there on a page
  // even when nothing is written in it.
  if (item.kind === 'folder' && isBlank(document.editorState)) delete item.document
  else item.document = document
}
