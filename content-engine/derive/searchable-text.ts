/** What a search looks through in an item, beside its title. */

import type { ContentResource, PageResource } from '@zarvo/content-domain/resources'
import { contentDocumentText, isRichTextValue } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFieldValue, Ruzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { isPluginRecord } from '../store/items.ts'
import type { Declarations } from '../surface.ts'

/** What other parts of the store know of an item's fields. */
export interface SearchLookups {
  ruzavure(id: string): Ruzavure | undefined
  fileText(versionId: string): string | undefined
  declarations(): Declarations
}

export function searchableText(item: ContentResource, lookups: SearchLookups): string {
  // Missing and empty parts drop out, and the others stand on lines of their own, so that no word
  // runs from one into the next: the labels "ab" and "cd" give two words, not "abcd".
  return textsOf(item, lookups).filter(Boolean).join('\n')
}

function textsOf(item: ContentResource, lookups: SearchLookups): (string | undefined)[] {
  if (isPluginRecord(item)) {
    const { kind, fields } = item
    // What is searched in a plugin's record follows from the declaration of its kind. While none
    // is there, the list is empty and the record is found by its title alone.
    const type = lookups.declarations().recordTypes.find((declared) => declared.kind === kind)
    return (type?.searchFields ?? []).map((name) => plain(fields[name]))
  }
  switch (item.kind) {
    case 'work':
      return [contentDocumentText(item.overview)]
    case 'folder':
      return [contentDocumentText(item.document)]
    case 'page':
      return [contentDocumentText(item.document), ...fieldTexts(item, lookups)]
    case 'file':
      return [lookups.fileText(item.currentVersion.id)]
    case 'web-link':
      return [item.url]
    case 'task':
      return [contentDocumentText(item.description), ...item.labels]
    case 'task-series':
      // Every segment counts, so a series is also found by a title that just one of its segments
      // has.
      return item.segments.flatMap(({ nodes }) =>
        nodes.flatMap((node) => [
          node.title,
          contentDocumentText(node.description),
          ...node.labels,
        ]),
      )
    case 'calendar-event':
      return [contentDocumentText(item.description), item.location]
    case 'calendar-series':
      return item.segments.flatMap((segment) => [
        segment.title,
        contentDocumentText(segment.description),
        segment.location,
      ])
    default:
      return []
  }
}

/** What a record carries that reads as text. */
function fieldTexts({ ruzavures = [], fields = {} }: PageResource, lookups: SearchLookups) {
  // Ids that the lookup doesn't know are skipped, and values that no known Ruzavure has a field
  // for are left out.
  const carried = ruzavures.flatMap((id) => lookups.ruzavure(id) ?? [])
  return carriedTexts(carried, (fieldId) => fields[fieldId])
}

/** The values that read as text in the fields of some Ruzavures, with their options by name. */
export function carriedTexts(
  ruzavures: readonly Pick<Ruzavure, 'fields'>[],
  valueOf: (fieldId: string) => RecordFieldValue | undefined,
): (string | undefined)[] {
  return ruzavures
    .flatMap(({ fields }) => fields)
    .flatMap((field) => {
      const value = valueOf(field.id)
      if (!('options' in field) || !field.options) return [plain(value)]
      // One choice and several are treated alike. A missing value becomes a list of undefined,
      // which matches no option.
      const chosen = Array.isArray(value) ? value : [value]
      // Names come in the order of the options, not of the value: with a "Red" and b "Blue", the
      // value [b, a] gives Red, Blue. Ids that are no longer among the options vanish.
      return field.options.filter((option) => chosen.includes(option.id)).map(({ name }) => name)
    })
}

function plain(value: unknown): string | undefined {
  if (typeof value === 'string') return value
  // Numbers, dates and other values end as undefined, which searchableText filters out.
  return isRichTextValue(value) ? contentDocumentText(value) : undefined
}
