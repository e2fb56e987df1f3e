/**
 * An event may plan tasks of another store, such as a team's task in a person's own day. Each command
 * belongs into the store of what it changes, so the change of such an event goes to several stores.
 */
import type { WorkResource } from '@zarvo/content-domain/resources'
import type { PlannedTask } from '@zarvo/contracts/daemon/content/calendar'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'

type Change = Pick<ContentOperation, 'commands' | 'revisions'>

export interface PlacedChange {
  /** For the event's own store. */
  here: Change
  /** By store: what has to be saved there before. */
  elsewhere: ReadonlyMap<string, Change>
}

/** `storeId` is the event's. What the plugin says about the stores of tasks counts for nothing. */
export function placeTasks(
  { storeId, commands, revisions }: ContentOperation,
  works: readonly Pick<WorkResource, 'id' | 'homeStoreId'>[],
): PlacedChange {
  const stores = new Map(works.map((work) => [work.id, work.homeStoreId]))
  const foreign = new Map<string, string>()
  const placed = (tasks: readonly PlannedTask[]): PlannedTask[] =>
    tasks.map(({ taskId, workId }) => {
      const store = stores.get(workId)
      if (store === undefined || store === storeId) return { taskId, workId }
      foreign.set(taskId, store)
      return { taskId, workId, storeId: store }
    })
  const planned = commands.map((command): ContentCommand => {
    if (command.type === 'create-calendar-event') {
      return { ...command, event: { ...command.event, tasks: placed(command.event.tasks) } }
    }
    if (command.type === 'update-calendar-event' && command.changes.tasks) {
      return { ...command, changes: { ...command.changes, tasks: placed(command.changes.tasks) } }
    }
    return command
  })

  const here: Change = { commands: [], revisions: {} }
  const elsewhere = new Map<string, Change>()
  const placeOf = new Map<string, Change>()
  for (const command of planned) {
    const store = command.type === 'materialize-task' ? foreign.get(command.id) : undefined
    if (store === undefined) {
      here.commands.push(command)
      continue
    }
    const part = elsewhere.get(store) ?? { commands: [], revisions: {} }
    part.commands.push(command)
    elsewhere.set(store, part)
    placeOf.set(command.id, part)
  }
  for (const [id, revision] of Object.entries(revisions)) {
    const { revisions: placedThere } = placeOf.get(id) ?? here
    placedThere[id] = revision
  }
  return { here, elsewhere }
}
