/**
 * Changing what every occurrence of a task series is made from. Open occurrences that are saved
 * already change along.
 */

import { plainCopy } from '@zarvo/basics/json'
import type {
  TaskResource,
  TaskSeriesResource,
  TaskSeriesSegment,
} from '@zarvo/content-domain/resources'
import type {
  TaskNodeChange,
  TaskTemplateNode,
} from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskContent } from '@zarvo/contracts/daemon/content/task-settings'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { Transaction } from '../apply/transaction.ts'
import { tasksAt } from '../recurrence/task-template.ts'
import { invalid } from '../refusal.ts'
import { checkState } from '../tasks/definitions.ts'
import { isClosed } from '../tasks/settings.ts'
import { change, changeAlong } from './changes.ts'
import { settingsOf } from './desk-tasks.ts'
import { savedOccurrences } from './occurrences.ts'
import { removeWhole } from './places.ts'
import { checkContent, checkCycle } from './task-content.ts'
import { createTask } from './task-occurrences.ts'

/**
 * Whatever the order in which these are given, each segment applies `nodes` first, then `remove`,
 * then `add`.
 */
export interface TemplateEdit {
  nodes?: TaskNodeChange[]
  add?: TaskTemplateNode[]
  remove?: string[]
}

/** A segment with the open tasks that were made from it. */
interface Template {
  series: TaskSeriesResource
  segment: TaskSeriesSegment
  /**
   * Starts as the saved open tasks of this segment; `addNode` appends the tasks it makes, so later
   * additions in the same edit find them.
   */
  open: TaskResource[]
}

/**
 * Content is checked for the whole edit before the first segment changes. `removeNode` and
 * `addNode` also refuse what doesn't fit the tree, and they do so midway, when other segments may
 * already be changed. A caller must therefore let the error end the transaction.
 */
export function editTemplates(
  transaction: Transaction,
  series: TaskSeriesResource,
  segments: TaskSeriesSegment[],
  { nodes = [], add = [], remove = [] }: TemplateEdit,
): void {
  const { settings } = settingsOf(transaction, series.workId)
  // Closed tasks are left out here, so a done or canceled occurrence keeps what it said when it
  // was closed.
  const open = savedOccurrences(transaction, 'task', series.id).filter(
    ({ stateId }) => !isClosed(settings, stateId),
  )
  const templates = segments.map((segment) => ({
    series,
    segment,
    open: open.filter(({ occurrence }) => occurrence?.segmentId === segment.id),
  }))
  for (const { templateId, changes } of nodes) {
    // One segment that has the node is enough. `changeNode` passes over the segments that lack it.
    if (!segments.some((segment) => segment.nodes.some(({ id }) => id === templateId))) {
      throw invalid('This task isn’t part of the series any more.')
    }
    checkContent(transaction, settings, changes)
  }
  for (const node of add) {
    checkState(settings, node.stateId)
    checkContent(transaction, settings, node)
  }
  for (const template of templates) {
    // Removal comes before addition, so an added node is checked against the tree that is left: it
    // can't hang below a node removed by the same edit.
    for (const node of nodes) changeNode(transaction, template, node)
    for (const id of remove) removeNode(transaction, template, id)
    for (const node of add) addNode(transaction, template, node)
  }
}

function changeNode(
  transaction: Transaction,
  { segment, open }: Template,
  { templateId, changes }: TaskNodeChange,
): void {
  const node = segment.nodes.find(({ id }) => id === templateId)
  // Of several segments, some may have lost the task that the others still have.
  if (!node) return
  // The copy has to be taken before `change` alters the node in place, since `changeAlong` gets
  // the values the template had until now.
  const former = plainCopy(node)
  change<TaskContent>(node, changes)
  for (const task of open) {
    if (task.occurrence?.templateId !== templateId) continue
    transaction.follow(task)
    changeAlong<TaskContent>(task, former, changes)
  }
}

function removeNode(transaction: Transaction, { segment, open }: Template, id: string): void {
  // The main task is the first node of a segment, and the rest hang below it.
  if (segment.nodes[0]?.id === id) throw invalid('Delete the series to delete its main task.')
  const removed = new Set([id])
  // One pass finds the whole branch because parents stand before their children, an order
  // `addNode` keeps by appending. With main, a below main and b below a, removing a puts a in the
  // set first, and b follows when its parent is found there.
  for (const { id: nodeId, parentId } of segment.nodes) {
    if (parentId !== null && removed.has(parentId)) removed.add(nodeId)
  }
  // Nodes that stay also lose their dependencies on removed ones, so no template waits for
  // something it no longer has.
  segment.nodes = segment.nodes
    .filter((node) => !removed.has(node.id))
    .map((node) => ({
      ...node,
      dependencies: node.dependencies.filter(({ targetId }) => !removed.has(targetId)),
    }))
  for (const task of open) {
    if (removed.has(task.occurrence?.templateId ?? '')) removeWhole(transaction, task)
  }
}

function addNode(
  transaction: Transaction,
  { series, segment, open }: Template,
  { title, titleMentions, ...content }: TaskTemplateNode,
): void {
  const node = { ...content, ...storedTitle(title, titleMentions) }
  const { nodes } = segment
  // No node has the id null, so an addition without a parent is refused and a segment can't get a
  // second main task.
  const has = (id: string | null) => nodes.some((other) => other.id === id)
  if (has(node.id) || !has(node.parentId)) throw invalid('This subtask can’t be added there.')
  // The node isn't in the list yet, so it can't wait for itself. Of several added together, a
  // later one can wait for an earlier one, but not the other way round.
  if (node.dependencies.some(({ targetId }) => !has(targetId))) {
    throw invalid('Subtasks can only wait for others of the same series.')
  }
  nodes.push(node)
  // This runs after the push so that the lookup finds the new node's dependencies as well.
  checkCycle(node.id, (id) => nodes.find((other) => other.id === id)?.dependencies ?? [])

  // The loop also reaches the tasks it appends to `open`. They come from the new node, whose id
  // differs from its parent's, so they are skipped and the loop ends.
  for (const parent of open) {
    const { occurrence } = parent
    if (occurrence?.templateId !== node.parentId) continue
    // Ids of the parent and of dependencies resolve to open tasks of the same slot. The new
    // subtask has none yet, so its id is derived from the parent task and the template node.
    const idOf = (templateId: string) =>
      open.find(
        (task) =>
          task.occurrence?.slot === occurrence.slot && task.occurrence.templateId === templateId,
      )?.id ?? transaction.derived('subtask', parent.id, templateId)
    // The copied segment holds the new node alone, so nothing is made again for nodes that already
    // have tasks.
    const [task] = tasksAt(series, { ...segment, nodes: [node] }, occurrence.slot, idOf)
    if (task) open.push(createTask(transaction, series, task))
  }
}
