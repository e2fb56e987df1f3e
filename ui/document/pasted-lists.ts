/** Takes the tables out of pasted lists, whose items cannot hold them: the framework would drop them. */
import type { DOMPreprocessFn } from '@lexical/html'

/** Parts each list at its tables, which then stand between the parts. */
export const partListsAtTables: DOMPreprocessFn = (dom, _context, $next) => {
  for (const table of dom.querySelectorAll('li table')) {
    const list = outermostList(table)
    if (!list) continue
    const following = table.ownerDocument.createRange()
    following.setStartAfter(table)
    following.setEndAfter(list)
    const rest = following.extractContents()
    const next = rest.firstElementChild
    list.after(table, rest)
    if (list instanceof HTMLOListElement && next instanceof HTMLOListElement) {
      next.start = list.start + list.children.length
    }
    for (const part of [list, next]) if (part) dropEmptyItems(part)
  }
  $next()
}

/** The whole list that a table stands in, within the cell of another table if it is in one. */
function outermostList(table: Element): Element | undefined {
  let list: Element | undefined
  let around = table.parentElement
  for (; around && !around.matches('td, th'); around = around.parentElement) {
    if (around.matches('ul, ol')) list = around
  }
  return list
}

function dropEmptyItems(list: Element): void {
  for (const item of [...list.querySelectorAll('li'), list]) {
    if (item.textContent.trim() === '' && !item.querySelector('img')) item.remove()
  }
}
