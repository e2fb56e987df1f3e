/** What an action on a row acts on. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { type DocsTreeRow, isTreeKind } from './rows.ts'

/** What can be picked, cut and copied of a row: a shortcut itself, and not its original. */
export function clipped({
  section,
  status,
  shortcut,
  resource,
}: DocsTreeRow): ContentResource | undefined {
  if (section || status === 'unavailable' || status === 'deleted') return undefined
  return shortcut ?? (isTreeKind(resource) ? resource : undefined)
}

export function acted({ shortcut, resource }: DocsTreeRow): ContentResource {
  return shortcut ?? resource
}
