/** Which commands reach the store's lists, and which Desks have to be listed again after them. */

import {
  isCalendarCommand,
  isCommentCommand,
  isRelationCommand,
  isTaskCommand,
} from '@zarvo/contracts/daemon'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { NavigationState } from '../state.ts'

/** Tasks, events, relations and comments are read by stores of their own. */
function isListed(command: ContentCommand): boolean {
  return !(
    isTaskCommand(command) ||
    isCalendarCommand(command) ||
    isRelationCommand(command) ||
    isCommentCommand(command) ||
    command.type === 'update-document'
  )
}

export function changesCatalogue({ commands }: ContentOperation): boolean {
  return commands.some(isListed)
}

/** The Desks and bases that an operation changes, as far as the window can tell. */
export async function affectedWorks(
  { store, bridge }: NavigationState,
  { storeId, commands, revisions }: ContentOperation,
): Promise<Set<string>> {
  const listed = store.authoritative()
  const deskOf = (id: string | undefined) =>
    id === undefined ? undefined : listed.resource(id)?.workId

  async function worksOf(command: ContentCommand): Promise<(string | undefined)[]> {
    const { id } = command
    switch (command.type) {
      case 'delete-work':
        return []
      case 'create-ruzavure':
        return [command.baseId]
      case 'create-work':
      case 'set-overview':
      case 'archive-work':
      case 'restore-work':
        return [id]
    }
    const destination = command.type === 'move' ? [deskOf(command.destination.resourceId)] : []
    const own = deskOf(id) ?? deskOf('parentId' in command ? command.parentId : undefined)
    if (own !== undefined) return [...destination, own]
    if (command.type === 'delete') {
      return Object.keys(revisions).filter((named) => store.isContainer(named))
    }
    const reference = { storeId, resourceId: id }
    const { workId } = await bridge.request({ method: 'read', reference })
    return [...destination, workId]
  }

  const works = await Promise.all(commands.filter(isListed).map(worksOf))
  return new Set(works.flat().filter((id) => id !== undefined))
}
