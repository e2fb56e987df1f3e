/**
 * Draws Mermaid diagrams. The only file that knows the library, which is large and loads with the first
 * diagram. A diagram's source may come from anywhere: it gets no links, no pictures and no scripts.
 */
import type { Mermaid } from 'mermaid'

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
