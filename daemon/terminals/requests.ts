/** Checks what views ask of terminals: the bridges pass it on unread. */

import { isAbsolute } from 'node:path'
import { fieldsOf } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { hasUnits, isText } from '@zarvo/basics/text'
import { isUuid, isWhole } from '@zarvo/basics/values'
import { isContentId } from '@zarvo/contracts/daemon/content/identity'
import { ENVIRONMENT_WORK_ID } from '@zarvo/contracts/daemon/execution-identity'
import type { TerminalColors, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { TerminalSize } from '../launch/index.ts'
import type { Wanted } from './index.ts'

/**
 * Bounds the folder as well as the shell's path.
 */
const MAX_PATH = 4096
/** What a view sends at once, in UTF-16 units. */
const MAX_INPUT = 16_384

/**
 * Builds a new object of just these two fields: subscribe spreads it into each event, and nothing
 * else from the request should travel along.
 */
export function subscriptionIn(request: unknown): TerminalSubscription {
  const { id, subscriptionId } = fieldsOf(request)
  if (!isUuid(id) || !isUuid(subscriptionId)) throw new Refusal('Invalid terminal subscription.')
  return { id, subscriptionId }
}

export function terminalIn(request: unknown): string {
  const { id } = fieldsOf(request)
  return isUuid(id) ? id : invalid()
}

export function leaseIn(request: unknown): string {
  const { leaseId } = fieldsOf(request)
  return isUuid(leaseId) ? leaseId : invalid()
}

/**
 * Empty input is allowed; more than MAX_INPUT units is refused whole, not cut.
 */
export function inputIn(request: unknown): string {
  const { data } = fieldsOf(request)
  return hasUnits(data, 0, MAX_INPUT) ? data : invalid()
}

export function deliveryIn(request: unknown): number {
  const { delivery } = fieldsOf(request)
  return isWhole(delivery, 0) ? delivery : invalid()
}

/**
 * Serves resizing and creation alike. 80 by 24 passes; a single column or a fraction is refused.
 */
export function sizeIn(request: unknown): TerminalSize {
  const { cols, rows } = fieldsOf(request)
  return isWhole(cols, 2, 500) && isWhole(rows, 1, 300) ? { cols, rows } : invalid()
}

/** `project` is the folder of the environment that the view has attached. */
export function creationIn(request: unknown, project: string): Wanted {
  const given = fieldsOf(request)
  // A request that names no work is taken to mean the environment's.
  const { id, directory, profile, workId = ENVIRONMENT_WORK_ID, agentToken } = given
  if (!isContentId(id)) return invalid()
  // The project may be left out, but one that is named has to be the attached one.
  if (workId !== ENVIRONMENT_WORK_ID || (given.project ?? project) !== project) return invalid()
  if (agentToken !== undefined) {
    throw new Refusal('This version of the local Zarvo service runs no agents.')
  }
  if (directory !== undefined && !(isText(directory, MAX_PATH) && isAbsolute(directory))) {
    return invalid()
  }
  // Only the form is checked here. Whether this computer offers the shell is decided when the
  // terminal starts.
  if (profile !== undefined && !isText(profile, MAX_PATH)) return invalid()
  // Folder and profile are left out when not given, so that the defaults apply at the start.
  return {
    id,
    ...(directory !== undefined && { folder: directory }),
    ...(profile !== undefined && { profile }),
    colors: colorsIn(given.colors),
    ...sizeIn(given),
  }
}

/**
 * Anything but a list becomes an empty one and fails the length check. The texts are not parsed as
 * colours: the emulator's colour answers skip those that do not begin with a # and six hex digits.
 */
function colorsIn(value: unknown): TerminalColors {
  const { foreground, background, cursor, ansi } = fieldsOf(value)
  const isColor = (color: unknown) => hasUnits(color, 0, 100)
  const list = Array.isArray(ansi) ? ansi : []
  if (![foreground, background, cursor, ...list].every(isColor) || list.length !== 16) {
    return invalid()
  }
  return { foreground, background, cursor, ansi: list } as TerminalColors
}

/**
 * Its type never lets callers write "return invalid()" in any function, and the checked values are
 * narrowed after it.
 */
function invalid(): never {
  throw new Refusal('Invalid terminal request.')
}
