/**
 * Costly work for what is drawn: done at once as long as it is quick, as it is for ordinary code, and
 * otherwise a little at a time, so that the page never waits for it.
 */

const AT_ONCE_MS = 30
/** After so long there is time, however busy the page is. */
const PATIENCE_MS = 500

const waiting = new Set<() => void>()
let spent = 0
let isCounting = false

/** The returned function gives up on work that is still waiting. */
export function doInTurn(work: () => void): () => void {
  if (waiting.size === 0 && spent < AT_ONCE_MS) {
    if (!isCounting) setTimeout(stopCounting)
    isCounting = true
    const started = performance.now()
    work()
    spent += performance.now() - started
    return () => undefined
  }
  if (waiting.size === 0) requestIdleCallback(goOn, { timeout: PATIENCE_MS })
  waiting.add(work)
  return () => waiting.delete(work)
}

/** What is done at once counts until the page has had its turn. */
function stopCounting() {
  isCounting = false
  spent = 0
}

function goOn(idle: IdleDeadline) {
  for (const work of waiting) {
    waiting.delete(work)
    work()
    if (idle.timeRemaining() <= 0) break
  }
  if (waiting.size > 0) requestIdleCallback(goOn, { timeout: PATIENCE_MS })
}
