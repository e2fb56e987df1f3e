/**
 * How this window's own saves moved the revisions of items on. A person who renames a Desk and then
 * archives it at once has only seen the revision before the rename; the second operation then
 * expects what the first one saved. What anybody else changed in between stays in the way.
 */

import type {
  ContentCommandType,
  ContentOperation,
  ContentReceipt,
} from '@zarvo/contracts/daemon/content/operation'
import type { Revisions } from '../surface.ts'

/** Commands that replace an item's whole content: typing by others counts for them too. */
const REPLACES_CONTENT: ReadonlySet<ContentCommandType> = new Set([
  'set-page',
  'set-overview',
  'replace-file',
])

/** A stretch of revisions, up to `now`, that this window's own saves led through. */
interface OwnStretch {
  /** From here on, others at most typed into the item. */
  seen: number
  /** From here on, nobody else and no typing changed the item. */
  whole: number
  now: number
}

export type OwnRevisions = ReturnType<typeof createOwnRevisions>

export function createOwnRevisions() {
  const stretches = new Map<string, OwnStretch>()

  /**
   * The revision to expect for somebody who saw an item at `revision`. `whole` is for those who are
   * going to replace all of its content.
   */
  function latest(id: string, revision: number, { whole = false } = {}): number {
    const own = stretches.get(id)
    const isOwn = own && revision < own.now && revision >= (whole ? own.whole : own.seen)
    return isOwn ? own.now : revision
  }

  return {
    latest,

    note({ commands, revisions }: ContentOperation, receipt: ContentReceipt): void {
      const typed = new Set(
        commands.flatMap(({ type, id }) => (type === 'update-document' ? id : [])),
      )
      for (const [id, now] of Object.entries(receipt.revisions)) {
        const former = stretches.get(id)
        if (former && former.now >= now) continue
        // The operation passed although it expected an older revision: only typing came between.
        const expected = Math.min(revisions[id] ?? now - 1, now - 1)
        const goesOn = former !== undefined && former.now >= expected
        const isNext = former !== undefined && former.now === now - 1
        stretches.set(id, {
          seen: goesOn ? Math.min(former.seen, expected) : expected,
          whole: typed.has(id) ? now : isNext ? former.whole : now - 1,
          now,
        })
      }
    },

    /** The revisions that an operation made now expects, given what the person saw. */
    expected(commands: ContentOperation['commands'], seen: Revisions): Revisions {
      const replaced = new Set(
        commands.flatMap(({ type, id }) => (REPLACES_CONTENT.has(type) ? id : [])),
      )
      return Object.fromEntries(
        Object.entries(seen).map(([id, revision]) => [
          id,
          revision === null ? null : latest(id, revision, { whole: replaced.has(id) }),
        ]),
      )
    },
  }
}
