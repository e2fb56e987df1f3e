/** Where items may lie, for everything that is made, moved or brought back. */

import type {
  ContentKind,
  ContentResource,
  FolderResource,
  WorkResource,
} from '@zarvo/content-domain/resources'
import { isBase } from '@zarvo/contracts/daemon/content/ruzavures'
import type { Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import type { ItemNode } from '../store/items.ts'

export type Container = WorkResource | FolderResource

/** What a new item takes from where it lies. */
export interface Place {
  workId: string
  parentId: string
  policyId: string
  policySource: 'parent'
}

const IN_BASES: ReadonlySet<ContentKind> = new Set(['page', 'ruzavure', 'view'])

/** A container that the viewer may put an item of this kind into. */
export function containerFor(transaction: Transaction, id: string, kind: ContentKind): Container {
  const container = transaction.item(id, 'work', 'folder')
  transaction.require(container, 'editor')
  const inBase = isBase(container)
  if (inBase && !IN_BASES.has(kind)) {
    throw invalid('A base holds records, Ruzavures and views only.', 'base-content')
  }
  if (!inBase && (kind === 'ruzavure' || kind === 'view')) {
    throw invalid('Ruzavures and the views of a base stay in a base.', 'base-content')
  }
  if (kind === 'canvas' && container.kind !== 'work') {
    throw invalid('A canvas page lies directly in its Desk.')
  }
  return container
}

/** A Desk that the viewer may put tasks and events into. */
export function deskFor(transaction: Transaction, id: string): WorkResource {
  const desk = transaction.item(id, 'work')
  transaction.require(desk, 'editor')
  if (isBase(desk)) throw invalid('A base has no tasks and events.', 'base-content')
  return desk
}

/** The place of a new item in a container. */
export function placeIn(transaction: Transaction, parentId: string, kind: ContentKind): Place {
  return placeUnder(containerFor(transaction, parentId, kind))
}

/** The place right under an item; a Desk's own `workId` is its id, so one rule serves all. */
export function placeUnder({ id, workId, policyId }: ItemNode): Place {
  return { workId, parentId: id, policyId, policySource: 'parent' }
}

/** Puts an item under a container of its own store, with all that lies below it. */
export function putInto(transaction: Transaction, item: ItemNode, container: ItemNode): void {
  transaction.place(item, container.id)
  if (item.workId === container.workId) return
  item.workId = container.workId
  for (const node of transaction.below(item.id, () => true)) {
    transaction.follow(node).workId = container.workId
  }
}

/** Gives an item another policy, and with it everything below that takes its parent's. */
export function putUnder(
  transaction: Transaction,
  item: ItemNode,
  policyId: string,
  policySource: 'own' | 'parent',
): void {
  const former = item.policyId
  item.policySource = policySource
  if (former === policyId) return
  item.policyId = policyId
  for (const node of transaction.below(item.id, (child) => child.policySource === 'parent')) {
    transaction.follow(node).policyId = policyId
  }
  dropUnused(transaction, former)
}

/** A policy that was made for an item goes when nothing is left under it. */
function dropUnused(transaction: Transaction, policyId: string): void {
  const policy = transaction.find(policyId)
  if (policy?.kind !== 'policy' || policy.teamspace !== undefined) return
  const users = transaction.select(
    'policyId = ?',
    [policyId],
    (node) => node.policyId === policyId && node.id !== policyId,
  )
  if (users.length === 0) transaction.remove(policy)
}

/**
 * Deletes an item with all that lies below it. Its relations stay, so that whatever they lead to
 * still shows that something was there.
 */
export function removeWhole(transaction: Transaction, item: ItemNode): void {
  const goesAlong = ({ kind, deletedAt }: ItemNode) =>
    deletedAt === undefined && kind !== 'relation'
  const below = transaction.below(item.id, goesAlong)
  for (const node of [item, ...below]) transaction.remove(node)
}

/** Whether an item lies in a base: its records, Ruzavures and views. */
export function isInBase(transaction: Transaction, item: ContentResource): boolean {
  const work = transaction.find(item.workId)
  return work !== undefined && work.id !== item.id && isBase(work)
}
