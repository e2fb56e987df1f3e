export * from './markdown-anchors.ts'
export type { RenderedText } from './rendered-text.ts'
export { paintRanges } from './highlights.ts'
