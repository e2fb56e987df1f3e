import type { ContentResource } from '@zarvo/content-domain/resources'
import { relationAnchors } from '@zarvo/contracts/daemon/content/relation-evidence'
import { locateMarkdownQuote, type TextQuote } from '@zarvo/contracts/daemon/mermaid'

/** Whether an item's text, as it stands, still has a quote. */
export function holdsQuote(item: ContentResource, quote: TextQuote): boolean {
  return locateMarkdownQuote(relationAnchors(item)?.text ?? '', quote).length > 0
}
