/** A Desk's notes and files as one list, in the order of their tree, for whoever offers links to them. */
import { isOneOf } from '@zarvo/basics/values'
import { currentWebLinkPreview } from '@zarvo/contracts/daemon'
import type { CatalogueResource, WorkResource } from '@zarvo/content-domain/resources'
import { compareText } from '@zarvo/ui/format'
import type { MentionEntry } from '@zarvo/ui/mention'
import type { LocaleInput } from '@zarvo/ui/messages'
import { ownIcon } from '../icons/index.ts'
import { contentMessages } from '../messages/index.ts'
import { byContainer } from '../store/index.ts'

const MAX_ENTRIES = 5000
const LINKED = ['folder', 'page', 'file', 'web-link'] as const

function pictureOf(item: CatalogueResource | WorkResource): Partial<MentionEntry> {
  const icon = ownIcon(item)
  if (icon) return { iconName: icon.name, ...(icon.color && { iconColor: icon.color }) }
  const image = item.kind === 'web-link' && currentWebLinkPreview(item)?.icon
  return image ? { image } : {}
}

export function deskEntries(
  desk: WorkResource,
  catalogue: readonly CatalogueResource[],
  locale: LocaleInput,
): MentionEntry[] {
  const { overview, search } = contentMessages(locale)
  const group = search.groups.docs
  const entries = new Map<string, MentionEntry>([
    [
      desk.id,
      { id: desk.id, kind: 'overview', title: overview, path: overview, group, ...pictureOf(desk) },
    ],
  ])
  const held = byContainer(catalogue)

  function add(parentId: string, above: string): void {
    const children = (held.get(parentId) ?? [])
      .filter(({ kind }) => isOneOf(LINKED, kind))
      .toSorted(
        (a, b) =>
          Number(b.kind === 'folder') - Number(a.kind === 'folder') ||
          compareText(locale, a.title, b.title),
      )
    for (const item of children) {
      const { id, kind, title } = item
      if (entries.size >= MAX_ENTRIES || entries.has(id)) continue
      const path = above + title
      entries.set(id, { id, kind, title, path, group, ...pictureOf(item) })
      if (kind === 'folder') add(id, `${path}/`)
    }
  }
  add(desk.id, '')
  return [...entries.values()]
}
