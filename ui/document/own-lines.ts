/** Keeps words apart that stand on lines of their own in a web page, where the framework sees none. */
import type { DOMPreprocessFn } from '@lexical/html'

const OWN_LINES = 'caption, center, details, dialog, hgroup, legend, search, summary'

/** The caption of a table, which a document's table has no place for, comes before it. */
export const keepOwnLines: DOMPreprocessFn = (dom, _context, $next) => {
  for (const caption of dom.querySelectorAll('table > caption')) {
    caption.parentElement?.before(caption)
  }
  for (const element of dom.querySelectorAll(OWN_LINES)) {
    const block = element.ownerDocument.createElement('div')
    block.append(...element.childNodes)
    element.replaceWith(block)
  }
  $next()
}
