/**
 * Reading output is most of the work that terminals make. It is done bit by bit, the terminals by turns,
 * so that one that floods holds up neither the others nor a key that is typed.
 */

/** How long it may go on before everything else gets its turn, in milliseconds. */
const LONGEST_TURN = 2

/** Does one bit of its work, and says whether there is more. */
type Work = () => boolean

const waiting = new Set<Work>()
let turn: NodeJS.Immediate | undefined

export function takeTurns(work: Work): void {
  waiting.add(work)
  turn ??= setImmediate(takeTurn)
}

function takeTurn() {
  turn = undefined
  const end = performance.now() + LONGEST_TURN
  for (const work of waiting) {
    // Whoever has more to do comes last again.
    waiting.delete(work)
    if (work()) waiting.add(work)
    if (performance.now() > end) break
  }
  if (waiting.size > 0) turn ??= setImmediate(takeTurn)
}
