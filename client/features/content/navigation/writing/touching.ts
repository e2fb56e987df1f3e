/** Which items an operation touches, and which revisions of them it expects. */

import { makesItem } from '@zarvo/content-domain/commands'
import { MAX_REVISIONS } from '@zarvo/contracts/daemon'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { CatalogueResource } from '@zarvo/content-domain/resources'
import { allBelow, type ListedContent } from '../../store/index.ts'
import type { Revisions } from '../surface.ts'

/** The items that a command names as holding, or going to hold, the item it acts on. */
function placesOf(command: ContentCommand): string[] {
  const named = [
    'parentId' in command ? command.parentId : undefined,
    'workId' in command ? command.workId : undefined,
    command.type === 'move' ? command.destination.resourceId : undefined,
  ]
  return named.filter((id) => typeof id === 'string')
}

/** Two operations that touch a common item have to be saved in their order. */
export function touched(commands: readonly ContentCommand[], revisions: Revisions): Set<string> {
  return new Set([
    ...Object.keys(revisions),
    ...commands.flatMap((command) => [command.id, ...placesOf(command)]),
  ])
}

/** The ids that an operation makes items under. */
export function createdIds({ commands }: Pick<ContentOperation, 'commands'>): string[] {
  return commands.flatMap(({ type, id }) => (makesItem(type) ? id : []))
}

/** What lies below an item within its Desk, nearest first, as far as the Desk's contents are known. */
export function descendantsIn(
  { resource, catalogue }: ListedContent,
  id: string,
): CatalogueResource[] {
  return allBelow(catalogue(resource(id)?.workId ?? ''), id)
}

/** Whether a move takes an item out of its Desk. */
export function leavesDesk(
  { resource }: ListedContent,
  id: string,
  destinationId: string,
): boolean {
  const [from, to] = [resource(id)?.workId, resource(destinationId)?.workId]
  return from !== undefined && to !== undefined && from !== to
}

/**
 * The revisions that commands made now expect, as the service last listed or saved the items. What
 * is not known to be saved is named with null.
 */
export function baselines(view: ListedContent, commands: readonly ContentCommand[]): Revisions {
  const named = new Set<string>()
  const below = new Set<string>()
  for (const command of commands) {
    // Typing merges with whatever else was typed.
    if (command.type === 'update-document') continue
    const { type, id } = command
    named.add(id)
    if ('parentId' in command) named.add(command.parentId)
    if (type !== 'move' && type !== 'delete') continue
    if (type === 'move') named.add(command.destination.resourceId)
    const parentId = view.resource(id)?.parentId
    if (parentId) named.add(parentId)
    if (type === 'delete' || leavesDesk(view, id, command.destination.resourceId)) {
      for (const item of descendantsIn(view, id)) below.add(item.id)
    }
  }
  // A folder may hold more than an operation can name; the rest goes along without being looked at.
  const ids = [...new Set([...named, ...below])].slice(0, MAX_REVISIONS)
  return Object.fromEntries(ids.map((id) => [id, view.resource(id)?.revision ?? null]))
}
