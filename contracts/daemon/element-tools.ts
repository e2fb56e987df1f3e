/** The elements that a person can draw into an HTML preview. */

import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf, isWhole } from '@zarvo/basics/values'

export interface ElementTool {
  label: string
  icon: string
  /** The key that picks the tool, as a hint. */
  shortcut?: string
  /** CSS pixels, whatever the zoom: the size of an element that is placed by a click. */
  width: number
  height: number
  tag: string
}

const tools = {
  frame: { label: 'Frame', icon: 'frame', shortcut: 'F', width: 100, height: 100, tag: 'div' },
  'stack-h': {
    label: 'Stack (H)',
    icon: 'stack-h',
    shortcut: 'S',
    width: 100,
    height: 100,
    tag: 'div',
  },
  'stack-v': {
    label: 'Stack (V)',
    icon: 'stack-v',
    shortcut: 'S',
    width: 100,
    height: 100,
    tag: 'div',
  },
  grid: { label: 'Grid', icon: 'grid', shortcut: '⇧G', width: 100, height: 100, tag: 'div' },
  text: { label: 'Text', icon: 'text', shortcut: 'T', width: 200, height: 40, tag: 'p' },
  heading: { label: 'Heading', icon: 'text', width: 240, height: 48, tag: 'h2' },
  button: { label: 'Button', icon: 'code', width: 120, height: 40, tag: 'button' },
  section: { label: 'Section', icon: 'frame', width: 200, height: 100, tag: 'section' },
  article: { label: 'Article', icon: 'frame', width: 200, height: 100, tag: 'article' },
  link: { label: 'Link', icon: 'link', width: 120, height: 32, tag: 'a' },
  image: { label: 'Image', icon: 'image', width: 100, height: 100, tag: 'img' },
  input: { label: 'Input', icon: 'code', width: 200, height: 40, tag: 'input' },
} satisfies Record<string, ElementTool>
export type ElementToolId = keyof typeof tools

export const elementTools: Readonly<Record<ElementToolId, ElementTool>> = tools

/** The tools that lay out what is put inside; the insert menu offers them first. */
export const layoutTools: readonly ElementToolId[] = ['frame', 'stack-h', 'stack-v', 'grid']

export function isElementTool(value: unknown): value is ElementToolId {
  return typeof value === 'string' && Object.hasOwn(elementTools, value)
}

export interface ElementDraw {
  tool: ElementToolId
  /** In the coordinates of the parent element. */
  rect: { x: number; y: number; width: number; height: number }
  /** Whether the parent lays out its children or the element has a place of its own. */
  layout: 'flow' | 'absolute'
  /** The parent must become positioned to hold the element. */
  positionParent: boolean
}

export function validElementDraw(value: unknown): value is ElementDraw {
  const { tool, rect, layout, positionParent } = fieldsOf(value)
  const { x, y, width, height } = fieldsOf(rect)
  return (
    isElementTool(tool) &&
    Number.isFinite(x) &&
    Number.isFinite(y) &&
    isWhole(width, 1) &&
    isWhole(height, 1) &&
    isOneOf(['flow', 'absolute'], layout) &&
    typeof positionParent === 'boolean'
  )
}
