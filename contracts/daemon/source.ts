/**
 * What the editing runtime inside a preview sends to the editor. The preview may run any page and is
 * not trusted to write source: a message that breaks a rule reads as null and is dropped.
 */

import { fieldsOf, type JsonObject, jsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, within } from '@zarvo/basics/values'
import { sourceMarker } from './content/canvas.ts'
import { type ElementDraw, validElementDraw } from './element-tools.ts'
import { sourceNodeId } from './frameworks.ts'

export interface ElementBox {
  x: number
  y: number
  width: number
  height: number
}

/** The element under the pointer. */
export interface ElementHover {
  target: { file: string; revision: string; elementId: string }
  name: string
  marker?: string
  box: ElementBox
}

/** A selected element as the running page shows it. It informs and never permits a write. */
export interface RuntimeInspection {
  instanceId: string
  url: string
  hierarchy: { instanceId: string; label: string }[]
  components: {
    instanceId: string
    name: string
    file?: string
    props: JsonObject
    callsite?: { file: string; line: number; column: number }
  }[]
  box: ElementBox
  /** Computed styles. */
  styles: Record<string, string>
  fontFamilies?: string[]
}

/** A copied layer, as it travels between previews. */
export interface LayerClipboard {
  kind: 'zarvo-layer'
  version: 1
  file: string
  /** The layer's markup. */
  template: string
}

/** A file, with the digest of the content that a command was made against. */
export interface SourceReference {
  file: string
  revision: string
}

/** An element of a source file, by its id or by its place. */
export type LayerTarget = SourceReference &
  ({ elementId: string } | { line: number; column: number; tag: string })

/**
 * One tuple gives both the type and the list that isLayerCommand checks at run time, so a new
 * placement is added here alone.
 */
const PLACEMENTS = ['inside', 'before', 'after'] as const
export type LayerPlacement = (typeof PLACEMENTS)[number]

export type LayerCommand =
  | ({ type: 'draw'; atRoot: true; source: SourceReference } & ElementDraw)
  | ({ type: 'draw'; atRoot?: false; source: LayerTarget } & ElementDraw)
  | { type: 'text'; source: LayerTarget; id: string; value: string }
  | { type: 'geometry'; source: LayerTarget; id: string; values: Record<string, string> }
  | { type: 'paste'; source: LayerTarget; clipboard: LayerClipboard | string }
  | { type: 'delete' | 'extract' | 'earlier' | 'later'; source: LayerTarget }
  | { type: 'move'; source: LayerTarget; target: LayerTarget; placement: LayerPlacement }
  /** Without a target the copy goes beside the element. */
  | { type: 'duplicate'; source: LayerTarget; target?: LayerTarget; placement?: LayerPlacement }

const commandId = /^[A-Za-z0-9_-]{1,80}$/
const revisionForm = /^[0-9a-f]{64}$/
/**
 * Group 1 is the bare number: "12.5px !important" gives "12.5". A sign of plus, a missing leading
 * digit, an exponent or a space before the unit does not match.
 */
const pixels = /^(-?\d+(?:\.\d+)?)px(?: !important)?$/
const MAX_PIXELS = 100_000
/**
 * Counted in UTF-16 units of the JSON text, not in bytes.
 */
const MAX_INSPECTION = 64_000

/**
 * Builds a new record from the checked fields, so whatever else the page put in the message goes
 * no further. The box must have an area here, which isBox alone does not ask.
 */
export function elementHover(value: unknown): ElementHover | null {
  const { target, name, marker, box } = fieldsOf(value)
  const { file, revision, elementId } = fieldsOf(target)
  if (
    !hasUnits(file, 1, 4096) ||
    !hasUnits(revision, 1, 4096) ||
    !hasUnits(elementId, 1, 4096) ||
    !hasUnits(name, 1, 120) ||
    (marker !== undefined && !sourceMarker(marker)) ||
    !isBox(box) ||
    box.width <= 0 ||
    box.height <= 0
  ) {
    return null
  }
  const { x, y, width, height } = box
  // An absent marker leaves the key out altogether, since spreading false adds nothing.
  return {
    target: { file, revision, elementId },
    name,
    ...(marker !== undefined && { marker }),
    box: { x, y, width, height },
  }
}

/**
 * Unlike elementHover this hands back the very object it was given, extra fields included. They
 * count towards the size limit too, because the whole value is measured once its shape is known to
 * be right.
 */
export function runtimeInspection(value: unknown): RuntimeInspection | null {
  return isInspection(value) && fitsAsJson(value) ? value : null
}

/**
 * The lists have limits of their own, but the id, the url and the props do not; fitsAsJson is what
 * bounds those.
 */
function isInspection(value: unknown): value is RuntimeInspection {
  const { instanceId, url, hierarchy, components, box, styles, fontFamilies } = fieldsOf(value)
  return (
    typeof instanceId === 'string' &&
    typeof url === 'string' &&
    isList(hierarchy, 32, isAncestor) &&
    isList(components, 20, isComponent) &&
    isBox(box) &&
    jsonObject(styles) &&
    isList(Object.values(styles), 96, isString) &&
    (fontFamilies === undefined || isList(fontFamilies, 64, (name) => hasUnits(name, 0, 256)))
  )
}

function isAncestor(value: unknown): boolean {
  const { instanceId, label } = fieldsOf(value)
  return typeof instanceId === 'string' && typeof label === 'string'
}

function isComponent(value: unknown): boolean {
  const { instanceId, name, file, props, callsite } = fieldsOf(value)
  const site = fieldsOf(callsite)
  return (
    typeof instanceId === 'string' &&
    typeof name === 'string' &&
    (file === undefined || typeof file === 'string') &&
    jsonObject(props) &&
    (callsite === undefined || (typeof site.file === 'string' && isPlace(site)))
  )
}

/**
 * JSON.stringify throws on a cycle or a BigInt, and such a value is refused like one that is too
 * long instead of the error reaching the caller.
 */
function fitsAsJson(value: unknown): boolean {
  try {
    return JSON.stringify(value).length <= MAX_INSPECTION
  } catch {
    return false
  }
}

/** Takes the record, or its JSON text as the system's clipboard holds it. */
export function layerClipboard(value: unknown): LayerClipboard | null {
  // Text that does not parse becomes null, which then fails the check of the record, so both forms
  // are refused in the same way.
  const clipboard = typeof value === 'string' ? parsedJson(value) : value
  return isLayerClipboard(clipboard) ? clipboard : null
}

/**
 * The file may be empty here, whereas isSource asks for at least one unit; the template must have
 * content.
 */
function isLayerClipboard(value: unknown): value is LayerClipboard {
  const { kind, version, file, template } = fieldsOf(value)
  return (
    kind === 'zarvo-layer' &&
    version === 1 &&
    hasUnits(file, 0, 4095) &&
    hasUnits(template, 1, 23_999)
  )
}

function parsedJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/**
 * The command is returned as it came. A paste whose clipboard was JSON text still holds that text,
 * so whoever carries it out has to pass it through layerClipboard again for the record.
 */
export function layerCommand(value: unknown): LayerCommand | null {
  return isLayerCommand(value) ? value : null
}

function isLayerCommand(value: unknown): value is LayerCommand {
  const command = fieldsOf(value)
  const { type, source, atRoot, id, target, placement } = command
  // Must come before the check of the layer target: a draw at the root names a file and revision
  // but no element, and isLayerTarget would refuse it.
  if (type === 'draw' && atRoot === true) return isSource(source) && validElementDraw(command)
  if (!isLayerTarget(source)) return false
  switch (type) {
    case 'draw':
      return validElementDraw(command)
    case 'text':
      return isCommandId(id) && hasUnits(command.value, 0, 16_000)
    case 'geometry':
      return isCommandId(id) && isGeometry(command.values)
    case 'paste':
      return layerClipboard(command.clipboard) !== null
    case 'delete':
    case 'extract':
    case 'earlier':
    case 'later':
      return true
    case 'duplicate':
      // Target and placement go together: a copy without a target may not name a placement, and
      // one with a target must, although the type leaves it optional.
      if (target === undefined) return placement === undefined
      return isLayerTarget(target) && isOneOf(PLACEMENTS, placement)
    case 'move':
      return isLayerTarget(target) && isOneOf(PLACEMENTS, placement)
    default:
      return false
  }
}

function isSource(value: unknown): value is SourceReference {
  const { file, revision } = fieldsOf(value)
  return hasUnits(file, 1, 4095) && typeof revision === 'string' && revisionForm.test(revision)
}

/**
 * Either way of naming the element is enough. A target whose id is missing or malformed still
 * passes when it has a whole line and column and a tag.
 */
function isLayerTarget(value: unknown): value is LayerTarget {
  const target = fieldsOf(value)
  return (
    isSource(value) &&
    (sourceNodeId(target.elementId) || (isPlace(target) && typeof target.tag === 'string'))
  )
}

function isCommandId(value: unknown): boolean {
  return typeof value === 'string' && commandId.test(value)
}

/**
 * An empty record is refused, as it would change nothing. Six is the number of names that
 * isGeometryValue knows, and one bad entry refuses the whole command.
 */
function isGeometry(value: unknown): boolean {
  if (!jsonObject(value)) return false
  const entries = Object.entries(value)
  return (
    within(entries.length, 1, 6) && entries.every(([name, size]) => isGeometryValue(name, size))
  )
}

/**
 * The range depends on the name: "-12.5px" passes for left, but fails for width, which starts at
 * 1. Names outside the six fail whatever their value.
 */
function isGeometryValue(name: string, value: unknown): boolean {
  if (typeof value !== 'string') return false
  // Answers for these two names at once, so "0px" is refused for right and bottom: they can be
  // released to auto but not set to a length.
  if (['right', 'bottom'].includes(name)) return ['auto', 'auto !important'].includes(value)
  const size = pixels.exec(value)?.[1]
  if (size === undefined) return false
  if (['left', 'top'].includes(name)) return within(Number(size), -MAX_PIXELS, MAX_PIXELS)
  return ['width', 'height'].includes(name) && within(Number(size), 1, MAX_PIXELS)
}

/**
 * Number.isFinite converts nothing, so a missing side, "12", NaN and Infinity all fail. Zero and
 * negative sizes pass; elementHover rules them out itself.
 */
function isBox(value: unknown): value is ElementBox {
  const { x, y, width, height } = fieldsOf(value)
  return [x, y, width, height].every(Number.isFinite)
}

function isPlace({ line, column }: JsonObject): boolean {
  return Number.isInteger(line) && Number.isInteger(column)
}

function isString(value: unknown): boolean {
  return typeof value === 'string'
}

/**
 * The length is tested before the entries, so an overlong list is refused without walking it. An
 * empty list passes.
 */
function isList(value: unknown, limit: number, check: (entry: unknown) => boolean): boolean {
  return Array.isArray(value) && value.length <= limit && value.every((entry) => check(entry))
}

/** A text as it stands inside a quoted attribute of HTML. */
export function escapeAttribute(value: string): string {
  // The ampersand has to go first. Done last, it would escape the entities just written, and a
  // quote would end as &amp;quot; instead of &quot;.
  return value
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
}
