/** What a diagram's source says about its nodes and lines, whichever library reads it. */
export interface DiagramLine {
  /** The picture's name for the line. Relations of a class diagram have none: their order tells. */
  id?: string
  from: string
  to: string
}

export interface DiagramGroup {
  id: string
  members: readonly string[]
}

export interface DiagramModel {
  diagram: 'flowchart' | 'class'
  /** What people can move, by the names in the source. */
  nodes: readonly string[]
  lines: readonly DiagramLine[]
  groups: readonly DiagramGroup[]
}
