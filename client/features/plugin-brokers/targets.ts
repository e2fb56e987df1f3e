/*
 * Turns mention entries into plugin targets, one per id, in the order in which the ids first
 * appear. The first entry with an id wins.
 */
import type { ContentTarget } from '@zarvo/plugin-sdk/answers'
import type { MentionEntry } from '@zarvo/ui/mention'

/** A Desk's content as plugins offer it for relating or mentioning. An Overview stands for its Desk. */
export function contentTargets(
  entries: readonly MentionEntry[],
  workId: string,
  title: (id: string) => string | undefined,
): ContentTarget[] {
  const targets = new Map<string, ContentTarget>()
  for (const entry of entries) {
    const { id, kind, path, group, icon, image, iconName, iconColor } = entry
    if (targets.has(id)) continue
    const isOverview = kind === 'overview'
    // An overview keeps its entry's own title; other kinds prefer the looked-up title, and only
    // null or undefined falls back to the entry. Empty optional fields are left out rather than
    // sent as undefined, and iconColor goes only with an iconName.
    targets.set(id, {
      id,
      kind: isOverview ? 'work' : kind,
      title: isOverview ? entry.title : (title(id) ?? entry.title),
      workId,
      path,
      ...(group && { group }),
      ...(icon && { icon }),
      ...(image && { image }),
      ...(iconName && { iconName, ...(iconColor && { iconColor }) }),
    })
  }
  return [...targets.values()]
}
