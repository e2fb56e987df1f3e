/** Whether the program hides the cursor: it then draws one of its own, or none. */
import type { Terminal } from '@xterm/xterm'

const SHOW_CURSOR = 25

export interface CursorFollower {
  readonly hidden: boolean
  /** A snapshot says again whether the cursor is hidden. */
  reset(): void
  dispose(): void
}

export function followCursor({ parser }: Pick<Terminal, 'parser'>): CursorFollower {
  let hidden = false
  /** The emulator still does what the sequence says. */
  const seen =
    (now: boolean, when: (parameters: (number | number[])[]) => boolean) =>
    (parameters: (number | number[])[] = []) => {
      if (when(parameters)) hidden = now
      return false
    }
  const names = (parameters: (number | number[])[]) => parameters.includes(SHOW_CURSOR)
  const always = () => true
  const hooks = [
    parser.registerCsiHandler({ prefix: '?', final: 'h' }, seen(false, names)),
    parser.registerCsiHandler({ prefix: '?', final: 'l' }, seen(true, names)),
    parser.registerCsiHandler({ intermediates: '!', final: 'p' }, seen(false, always)),
    parser.registerEscHandler({ final: 'c' }, seen(false, always)),
  ]
  return {
    get hidden() {
      return hidden
    },
    reset: () => void (hidden = false),
    dispose: () => hooks.forEach((hook) => hook.dispose()),
  }
}
