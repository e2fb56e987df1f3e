/** The texts of items that can show why a relation holds, and the quotes that do. */

import { jsonObject } from '@zarvo/basics/json'
import { markdownQuote, occurrences } from '../mermaid.ts'
import { isRecordKind } from './identity.ts'
import type { RelationEvidence } from './relations.ts'
import {
  contentDocumentAnchors,
  type DocumentAnchors,
  isRichTextValue,
  type RichDocument,
} from './rich-document.ts'
import { titleLinks, type TitleMention } from './title-mentions.ts'

/** What the text of an item is read from; each kind has some of it. */
export interface QuotableItem {
  kind: string
  title: string
  titleMentions?: TitleMention[]
  document?: RichDocument
  overview?: RichDocument
  description?: RichDocument
  fields?: object
}

/** The texts of an item that can be quoted, in order; nothing for a kind that has none. */
function anchoredParts(item: QuotableItem): DocumentAnchors[] | undefined {
  const title = { text: item.title, links: titleLinks(item.title, item.titleMentions) }
  const linkingTitle = title.links.length > 0 ? [title] : []
  if (isRecordKind(item.kind)) return fieldParts(item.fields, true)
  switch (item.kind) {
    case 'page':
      return [
        ...linkingTitle,
        contentDocumentAnchors(item.document),
        ...fieldParts(item.fields, false),
      ]
    case 'folder':
      return [...linkingTitle, contentDocumentAnchors(item.document)]
    case 'work':
      return [...linkingTitle, contentDocumentAnchors(item.overview)]
    case 'task':
    case 'calendar-event':
      return [title, contentDocumentAnchors(item.description)]
    default:
      return undefined
  }
}

/** The rich texts among field values, by field id; a plugin's records have plain texts too. */
function fieldParts(fields: object | undefined, plain: boolean): DocumentAnchors[] {
  const values = Object.entries<unknown>(jsonObject(fields) ? fields : {})
  return values
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
    .flatMap(([, value]) => {
      if (isRichTextValue(value)) return [contentDocumentAnchors(value)]
      return plain && typeof value === 'string' ? [{ text: value, links: [] }] : []
    })
}

/** An item's whole text as evidence quotes it, with the items it links to. */
export function relationAnchors(item: QuotableItem): DocumentAnchors | undefined {
  const parts = anchoredParts(item)
  if (!parts) return undefined
  const whole: DocumentAnchors = { text: '', links: [] }
  for (const { text, links } of parts) {
    if (text === '') continue
    if (whole.text !== '') whole.text += '\n'
    const shift = whole.text.length
    whole.text += text
    for (const { targetId, start, end } of links) {
      whole.links.push({ targetId, start: start + shift, end: end + shift })
    }
  }
  return whole
}

/** Evidence that quotes a text which the item, as it stands, holds exactly once. */
export function relationEvidence(
  item: QuotableItem & { homeStoreId: string; id: string; revision: number },
  exact: string,
): RelationEvidence {
  const anchors = relationAnchors(item)
  if (!anchors) {
    throw new Error('Evidence quotes a page, a folder, an Overview, a task or a record.')
  }
  const [start, another] = occurrences(anchors.text, exact, 2)
  if (another !== undefined) {
    throw new Error(
      `The quote appears more than once in "${item.title}"; quote more of the surrounding text.`,
    )
  }
  if (start === undefined) {
    throw new Error(
      `The quote does not appear in revision ${item.revision} of "${item.title}". Quote its text exactly.`,
    )
  }
  return {
    source: { storeId: item.homeStoreId, resourceId: item.id },
    revision: item.revision,
    quote: markdownQuote(anchors.text, start, start + exact.length),
  }
}
