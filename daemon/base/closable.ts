/**
 * How objects end: by `close`. Whoever keeps several of them calls nothing else, so one that named its
 * end otherwise would be left running; the types refuse the names that come to mind.
 */
export interface MayClose<Ended = void> {
  close?(): Ended
  stop?: never
  dispose?: never
  destroy?: never
}
