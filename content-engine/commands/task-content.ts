/** What a task may say where it stands: its Desk's fields, who it is for and what it waits for. */

import { canonical } from '@zarvo/basics/json'
import type { TaskDependency } from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskContent, TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import type { Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import { personOf } from '../store/file.ts'
import { checkFields } from '../tasks/definitions.ts'

/** Checks new content; what the task said before needs no check again. */
export function checkContent(
  transaction: Transaction,
  settings: TaskSettings,
  { fields = {}, assigneeId = null }: Partial<TaskContent>,
  former?: TaskContent,
): void {
  const isNew = ([id, value]: [string, unknown]) =>
    canonical(value) !== canonical(former?.fields[id])
  checkFields(settings, Object.fromEntries(Object.entries(fields).filter(isNew)))
  if (assigneeId !== null && assigneeId !== former?.assigneeId) {
    checkAssignee(transaction, assigneeId)
  }
}

/** Whether they can see the Desk is for the person who assigns them to care about. */
function checkAssignee({ identity, file }: Transaction, accountId: string): void {
  if (identity.kind === 'workspace') {
    if (personOf(file.database, accountId)) return
    throw invalid('Only members of the workspace can be assigned.')
  }
  if (identity.accountId !== accountId) throw invalid('Personal tasks are yours alone.')
}

/** Refuses links that would make a task wait for itself, however long the way around. */
export function checkCycle(id: string, linksOf: (id: string) => readonly TaskDependency[]): void {
  const seen = new Set<string>()
  const waiting = [...linksOf(id)]
  for (let link = waiting.pop(); link; link = waiting.pop()) {
    if (link.targetId === id) throw invalid('These tasks would wait for each other.')
    if (seen.has(link.targetId)) continue
    seen.add(link.targetId)
    waiting.push(...linksOf(link.targetId))
  }
}
