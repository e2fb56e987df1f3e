/** What a card offers depends on what it shows, which a file's name tells. */
import type { CardContent } from './use-card-contents.ts'

const isFileNamed = (content: CardContent | undefined, names: RegExp) =>
  content?.kind === 'file' && names.test(content.title)

export const isMarkdownCard = (content: CardContent | undefined) =>
  isFileNamed(content, /\.(md|markdown|mdx)$/i)

export const isDiagramCard = (content: CardContent | undefined) =>
  isFileNamed(content, /\.(mmd|mermaid)$/i)

/** Its text or its nodes can be chosen while cards are arranged. */
export const isReachable = (content: CardContent | undefined) =>
  isFileNamed(content, /\.(md|markdown|mdx|mmd|mermaid|html?)$/i)
