import { cutText } from '@zarvo/basics/text'
import {
  contentDocument,
  contentDocumentText,
  isRichTextValue,
} from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields } from '@zarvo/contracts/daemon/content/ruzavures'

/** Characters that a list shows of a long text. */
const OPENING = 600

/**
 * The values of a record as lists carry them: of long rich texts only the opening, in one paragraph,
 * since a page of records would otherwise hold whole transcripts.
 */
export function listedFields(fields: RecordFields): RecordFields {
  return Object.fromEntries(
    Object.entries(fields).map(([fieldId, value]) => {
      const isLong = isRichTextValue(value) && value.editorState.length > 2 * OPENING
      if (!isLong) return [fieldId, value]
      const plain = contentDocumentText(value).replace(/\s+/g, ' ')
      return [fieldId, contentDocument(cutText(plain, OPENING))]
    }),
  )
}
