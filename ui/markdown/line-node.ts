/** One line of a Markdown document, and in its place, while nobody writes there, a preview. */
import { ParagraphNode, setDOMUnmanaged, type ElementDOMSlot } from 'lexical'

/**
 * How a line shows: as its source, as the preview of the block that it begins, or not at all because
 * that preview stands for it too or because it is far from all that the person sees.
 */
export type LineState = 'source' | 'preview' | 'hidden' | 'far'

export class MarkdownLineNode extends ParagraphNode {
  override $config() {
    return this.config('markdown-line', { extends: ParagraphNode })
  }

  override createDOM(): HTMLElement {
    const line = part('md-line')
    const preview = part('md-line-preview')
    preview.contentEditable = 'false'
    preview.hidden = true
    // Whoever draws the preview owns it: the editor neither fills it nor takes back what is there.
    setDOMUnmanaged(preview)
    line.append(part('md-source-line'), preview)
    return line
  }

  override updateDOM(): false {
    return false
  }

  /** A blank first line is text like any other, and stays when there is nothing before it to delete. */
  override collapseAtStart(): true {
    return true
  }

  override getDOMSlot(line: HTMLElement): ElementDOMSlot {
    return super.getDOMSlot(line).withElement(lineParts(line).source)
  }
}

function part(className: string): HTMLElement {
  const element = document.createElement('div')
  element.className = className
  return element
}

/** The two halves of a line's element. */
export function lineParts(line: HTMLElement): { source: HTMLElement; preview: HTMLElement } {
  const [source, preview] = line.children as unknown as [HTMLElement, HTMLElement]
  return { source, preview }
}
