/**
 * Tasks, events and records are asked for by the Desks that hold them, their owners. A change of some
 * Desks makes only the answers about those stale.
 */
import { Listeners } from '@zarvo/basics/listeners'
import type { ContentOwnerScope } from '@zarvo/contracts/daemon/content/task-query'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { ref } from 'vue'
import { createKeptAnswers } from './kept-answers.ts'

const MAX_RESULTS = 64

/** When each Desk changed last, counted in changes. */
export function createOwnerChanges() {
  /** Rises with every change; views watch it and ask again. */
  const revision = ref(0)
  const changed = new Map<string, number>()
  const listeners = new Listeners<readonly string[]>()

  return {
    revision,
    changed,
    now: () => revision.value,
    changedAt: (workIds: ContentOwnerScope): number =>
      workIds === 'all'
        ? revision.value
        : workIds.reduce((latest, id) => Math.max(latest, changed.get(id) ?? 0), 0),

    /** Marks Desks as changed. However many they are, every listener hears of them once. */
    invalidate(workIds: readonly string[]): void {
      const distinct = [...new Set(workIds)]
      if (distinct.length === 0) return
      revision.value += 1
      for (const id of distinct) changed.set(id, revision.value)
      listeners.tell(distinct)
    },
    /** Hears of the changed Desks. Answers how to stop. */
    onChange: listeners.add,
  }
}

export function ownerQueries<Query extends { workIds: ContentOwnerScope }, Result>(
  fetch: (bridge: ContentBridge, query: Query) => Promise<Result>,
  /** The Desks that a result names. */
  owners: (result: Result) => readonly string[],
) {
  const { revision, changed, now, changedAt, invalidate, onChange } = createOwnerChanges()
  const answers = createKeptAnswers<Result>(MAX_RESULTS, now)

  return {
    /** By query, stale ones too. To read only. */
    results: answers.kept,
    revision,
    invalidate,
    onChange,

    /** Everybody who asks the same gets the same object, so nobody may change it. */
    query: (bridge: ContentBridge, query: Query): Promise<Result> =>
      answers.ask(
        JSON.stringify(query),
        () => fetch(bridge, query),
        () => changedAt(query.workIds),
      ),

    /** Marks every Desk as changed that was ever asked about or changed. */
    invalidateAll(): void {
      const named = [...answers.kept.value.values()].flatMap(({ answer }) => owners(answer))
      invalidate([...changed.keys(), ...named])
    },
  }
}
