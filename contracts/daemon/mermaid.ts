/** A place in a text, kept by its words and found again by searching for them. */
export interface TextQuote {
  exact: string
  prefix: string
  suffix: string
  start: number
  end: number
}

export type MarkdownTarget =
  | { kind: 'range'; quote: TextQuote }
  | { kind: 'element' | 'section'; quote: TextQuote; tag: string }

export interface MermaidNode {
  diagram: 'flowchart' | 'class'
  id: string
}

export interface MermaidNodeTarget extends MermaidNode {
  kind: 'node'
}

/** How far the person moved a node from where the diagram's own layout puts it. */
export interface MermaidNodePosition extends MermaidNode {
  x: number
  y: number
}
