/**
 * Draws Mermaid diagrams. The only file that knows the library, which is large and loads with the first
 * diagram. A diagram's source may come from anywhere: it gets no links, no pictures and no scripts.
 */
import type { Mermaid } from 'mermaid'
import type { DiagramModel } from './model.ts'

let library: Promise<Mermaid> | undefined
let drawn = 0

function load(): Promise<Mermaid> {
  library ??= import('mermaid').then(
    (module) => module.default,
    (failure: unknown) => {
      // The next diagram tries again.
      library = undefined
      throw failure
    },
  )
  return library
}

/** The picture of a source. One that can't be drawn fails with the reason. */
export async function drawDiagram(source: string, fontFamily: string): Promise<DocumentFragment> {
  const mermaid = await load()
  // Text is measured, and its font has to be there.
  await document.fonts.ready
  const { svg } = await mermaid.render(`mermaid-${++drawn}`, source, {
    config: {
      theme: 'redux',
      securityLevel: 'strict',
      linkSchemes: [],
      themeVariables: { fontFamily },
    },
  })
  const { content } = Object.assign(document.createElement('template'), { innerHTML: svg })
  for (const link of content.querySelectorAll('a')) link.replaceWith(...link.childNodes)
  for (const image of content.querySelectorAll('image')) image.remove()
  return content
}

/** What the library's own models hold of use here; their types are not public. */
interface FlowchartModel {
  vertices: { id: string }[]
  edges: { id: string; start: string; end: string }[]
  subgraphs: { id: string; nodes: string[] }[]
}
interface ClassModel {
  classes: { id: string }[]
  relations: { start: { id: string }; end: { id: string } }[]
  /** A note may belong to a class. */
  notes: { id: string; class?: string }[]
}

/** The nodes and lines of a flowchart or a class diagram; nothing for others, whose nodes can't be told. */
export async function readDiagram(source: string): Promise<DiagramModel | undefined> {
  const { diagramType, parse } = await (await load()).prepare(source)
  if (/^flowchart|^graph/.test(diagramType)) {
    const { vertices, edges, subgraphs } = parse.model as unknown as FlowchartModel
    return {
      diagram: 'flowchart',
      nodes: vertices.map(({ id }) => id),
      lines: edges.map(({ id, start, end }) => ({ id, from: start, to: end })),
      groups: subgraphs.map(({ id, nodes }) => ({ id, members: nodes })),
    }
  }
  if (!diagramType.startsWith('class')) return undefined
  const { classes, relations, notes } = parse.model as unknown as ClassModel
  return {
    diagram: 'class',
    nodes: classes.map(({ id }) => id),
    lines: [
      ...relations.map(({ start, end }) => ({ from: start.id, to: end.id })),
      ...notes.flatMap(({ id, class: owner }, index) =>
        owner === undefined ? [] : [{ id: `edgeNote${index}`, from: id, to: owner }],
      ),
    ],
    groups: [],
  }
}
