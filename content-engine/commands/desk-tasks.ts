/** The tasks of a Desk and the settings that they follow, for every command that meets both. */

import type {
  ContentResource,
  TaskResource,
  TaskSeriesResource,
  TaskSettingsResource,
} from '@zarvo/content-domain/resources'
import { type MappableTask, mapTaskMove } from '@zarvo/contracts/daemon/content/task-moves'
import type { TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import type { Transaction } from '../apply/transaction.ts'
import { settingsInForce, type SettingsInForce } from '../tasks/settings.ts'

export function settingsOf(transaction: Transaction, workId: string): SettingsInForce {
  const work = transaction.find(workId)
  const teamspaceId = work?.kind === 'work' ? work.teamspaceId : undefined
  return settingsInForce(
    { id: workId, teamspaceId },
    {
      ofDesk: () => ownSettings(transaction, workId),
      defaults: (id) => liveSettings(transaction.find(id)),
    },
  )
}

/** The settings that a Desk has of its own. Defaults belong to no Desk, and have no parent. */
export function ownSettings(
  transaction: Transaction,
  workId: string,
): TaskSettingsResource | undefined {
  const [node] = transaction.select(
    `workId = ? AND kind = 'task-settings' AND parentId = workId AND deletedAt IS NULL`,
    [workId],
    (item) =>
      item.kind === 'task-settings' && item.parentId === workId && item.deletedAt === undefined,
  )
  return node && liveSettings(transaction.resourceOf(node))
}

function liveSettings(item: ContentResource | undefined): TaskSettingsResource | undefined {
  return item?.kind === 'task-settings' && item.deletedAt === undefined ? item : undefined
}

/** The live tasks of some Desks, and the series that make more of them. */
export function tasksIn(
  transaction: Transaction,
  workIds: readonly string[],
): (TaskResource | TaskSeriesResource)[] {
  return transaction
    .select(
      `workId IN (SELECT value FROM json_each(?)) AND kind IN ('task', 'task-series')
        AND deletedAt IS NULL`,
      [JSON.stringify(workIds)],
      (node) => workIds.includes(node.workId) && node.deletedAt === undefined,
    )
    .map((node) => transaction.resourceOf(node))
    .filter((item) => item.kind === 'task' || item.kind === 'task-series')
}

/** Carries everything in a Desk over when other settings come into force there. */
export function mapDesk(transaction: Transaction, workId: string, former: SettingsInForce): void {
  const { id, settings } = settingsOf(transaction, workId)
  if (id === former.id) return
  for (const item of tasksIn(transaction, [workId])) {
    mapTask(transaction, item, former.settings, settings)
  }
}

export function mapTask(
  transaction: Transaction,
  item: TaskResource | TaskSeriesResource,
  source: TaskSettings,
  target: TaskSettings,
): void {
  transaction.follow(item)
  for (const task of partsOf(item)) {
    const { dropped: _, ...values } = mapTaskMove(source, target, task)
    Object.assign(task, values)
  }
}

/** What of a task or series depends on the settings: the task itself, or all that the series makes. */
export function partsOf(item: TaskResource | TaskSeriesResource): MappableTask[] {
  return item.kind === 'task' ? [item] : item.segments.flatMap(({ nodes }) => nodes)
}
