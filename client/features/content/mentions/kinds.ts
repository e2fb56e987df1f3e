/**
 * What the mentions in the window's documents name, as far as the window holds it: a mention that was
 * read from Markdown, or whose item has changed since, is drawn like one just made.
 */
import { Listeners } from '@zarvo/basics/listeners'
import { contentLinkTarget, currentWebLinkPreview } from '@zarvo/contracts/daemon'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { pickedIconGlyph, useTablerIcons } from '@zarvo/ui/icons'
import type { MentionKindSource } from '@zarvo/ui/mention'
import { shallowReactive, watch } from 'vue'
import { ownIcon } from '../icons/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'

/** How many items are watched for changes: those that mentions asked about first go first. */
const MOST_WATCHED = 2000

const siteIcon = (item: ContentResource | undefined) =>
  item?.kind === 'web-link' ? currentWebLinkPreview(item)?.icon : undefined

export function useContentMentionKinds(navigation: ContentNavigation): MentionKindSource {
  const drawings = useTablerIcons()
  const watched = shallowReactive(new Set<string>())
  const changes = new Listeners<void>()

  function itemOf(href: string): ContentResource | undefined {
    const id = contentLinkTarget(href)
    if (!id) return undefined
    watched.add(id)
    const [first] = watched
    if (watched.size > MOST_WATCHED && first) watched.delete(first)
    return navigation.resource(id)
  }

  /** All that the mentions of an item show of it. */
  function lookOf(id: string): string {
    const item = navigation.resource(id)
    const icon = ownIcon(item)
    // The picked icon may come with a set that is still loading.
    const isDrawn = icon && Boolean(drawings?.(icon.name))
    return [item?.kind, siteIcon(item), icon?.name, icon?.color, isDrawn].join()
  }
  watch(
    () => [...watched].map(lookOf).join('|'),
    () => changes.tell(),
  )

  return {
    get: (href) => itemOf(href)?.kind,
    image: (href) => siteIcon(itemOf(href)),
    picked(href) {
      const icon = ownIcon(itemOf(href))
      return icon && pickedIconGlyph(icon, drawings)
    },
    onChange: (listener) => changes.add(listener),
  }
}
