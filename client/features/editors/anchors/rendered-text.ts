/**
 * The text of a document as it is rendered, with a place in the page for each of its characters. White
 * space and the borders of blocks count as one blank, so that the text is the same however it is shown.
 */

const BLOCKS = new Set(
  'H1 H2 H3 H4 H5 H6 P LI BLOCKQUOTE PRE DIV TR TD TH UL OL TABLE BR'.split(' '),
)

/** White space that stands for more than itself, or for something else. */
const UNEVEN = /\s{2}|[^\S ]/

/** Characters in a row that stand in a row in one node. */
interface Run {
  /** Where the run begins in the whole text. */
  at: number
  node: Node
  offset: number
  /** A single blank where a block begins or ends: it takes no room in the page. */
  isBorder: boolean
}

type Place = [node: Node, offset: number]

export class RenderedText {
  readonly root: HTMLElement
  readonly text: string
  readonly #runs: Run[] = []

  constructor(root: HTMLElement) {
    this.root = root
    const parts: string[] = []
    let length = 0
    /** No blank follows another one, or begins the text. */
    let isBlank = true

    const add = (part: string, node: Node, offset: number, isBorder = false) => {
      const last = this.#runs.at(-1)
      const isNext =
        !isBorder &&
        last?.node === node &&
        !last.isBorder &&
        last.offset + length - last.at === offset
      if (!isNext) this.#runs.push({ at: length, node, offset, isBorder })
      parts.push(part)
      length += part.length
      isBlank = part.endsWith(' ')
    }
    const addBorder = (node: Node, offset: number) => {
      if (!isBlank) add(' ', node, offset, true)
    }
    const addText = (node: Text) => {
      const { data } = node
      if (!UNEVEN.test(data)) {
        const start = isBlank && data.startsWith(' ') ? 1 : 0
        if (data.length > start) add(data.slice(start), node, start)
        return
      }
      for (const { 0: part, index } of data.matchAll(/\s+|\S+/g)) {
        if (part.trim() !== '') add(part, node, index)
        else if (!isBlank) add(' ', node, index)
      }
    }
    const addChildren = (parent: Node) => {
      for (let node = parent.firstChild; node; node = node.nextSibling) {
        if (node instanceof Text) addText(node)
        else if (node instanceof HTMLElement && !node.hidden && node.dataset.state !== 'hidden') {
          const isBlock = BLOCKS.has(node.tagName)
          if (isBlock) addBorder(node, 0)
          addChildren(node)
          if (isBlock) addBorder(node, node.childNodes.length)
        }
      }
    }
    addChildren(root)
    this.text = parts.join('').trimEnd()
  }

  /** The part of the page that characters of the text take up. */
  range(start: number, end: number): Range {
    const range = document.createRange()
    range.setStart(...this.#place(start, false))
    range.setEnd(...this.#place(end - 1, true))
    return range
  }

  /** The characters that lie within a part of the page, without blanks at the ends. */
  span(range: Range): { start: number; end: number } | undefined {
    let start = this.#firstWhere((at) => range.comparePoint(...this.#place(at, false)) >= 0)
    let end = this.#firstWhere((at) => range.comparePoint(...this.#place(at, true)) > 0)
    while (start < end && this.text[start] === ' ') start += 1
    while (start < end && this.text[end - 1] === ' ') end -= 1
    return start < end ? { start, end } : undefined
  }

  /** Where a character begins in the page, or ends. */
  #place(at: number, isEnd: boolean): Place {
    let [first, last] = [0, this.#runs.length - 1]
    while (first < last) {
      const middle = Math.ceil((first + last) / 2)
      if (this.#runs[middle]!.at <= at) first = middle
      else last = middle - 1
    }
    const { node, offset, at: start, isBorder } = this.#runs[first]!
    return [node, isBorder ? offset : offset + at - start + Number(isEnd)]
  }

  /** The characters stand in the order of the page: what holds for one holds for all after it. */
  #firstWhere(holds: (at: number) => boolean): number {
    let [first, end] = [0, this.text.length]
    while (first < end) {
      const middle = (first + end) >> 1
      if (holds(middle)) end = middle
      else first = middle + 1
    }
    return first
  }
}
