/** What this window is making: whoever needs a new item can wait until it is saved or refused. */

import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { createdIds } from './touching.ts'

interface Creation {
  ids: string[]
  done: Promise<string | undefined>
  settle: (refusal?: string) => void
}

export function createCreations() {
  /** By operation. */
  const creations = new Map<string, Creation>()

  /** Ends the wait for an operation's items, and answers which they were. */
  function settle(operationId: string, refusal?: string): string[] {
    const creation = creations.get(operationId)
    creations.delete(operationId)
    creation?.settle(refusal)
    return creation?.ids ?? []
  }

  return {
    begin(operationId: string, commands: ContentCommand[]): void {
      const ids = createdIds({ commands })
      if (ids.length === 0) return
      let settleDone: Creation['settle'] = () => {}
      const done = new Promise<string | undefined>((resolve) => {
        settleDone = resolve
      })
      creations.set(operationId, { ids, done, settle: settleDone })
    },
    saved: (operationId: string) => void settle(operationId),
    refused: settle,
    /** The wait for an item that is being made; it ends with the reason when it was refused. */
    of: (id: string) => [...creations.values()].find(({ ids }) => ids.includes(id))?.done,
  }
}
