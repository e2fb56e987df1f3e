/**
 * Shows typed characters at once over a slow connection, underlined, until the program's own answer
 * comes. Where the program shows nothing of what is typed, such as at a password, neither does this.
 */
import type { Terminal } from '@xterm/xterm'
import type { CursorFollower } from './terminal-cursor.ts'
import { type PredictionScreen, TypingPredictor } from './typing-predictor.ts'

const SECRET_PROMPT = /(?:password|passphrase|passcode|\bpin|senha)[^:]*:\s*$/i
/** Everything below the space but no Backspace, which is DEL. */
const CONTROL = /[\0-\x1f]/
const BACKSPACE = '\x7f'
/** A program that has moved no cursor for so long shows nothing of what is typed, in milliseconds. */
const SHOWN_BY_THEN = 1000

export interface TypingPrediction {
  input(data: string): void
  measured(ms: number): void
  reset(): void
  dispose(): void
}

function predictionScreen(
  { buffer, cols }: Pick<Terminal, 'buffer' | 'cols'>,
  cursorHidden: () => boolean,
): PredictionScreen {
  const { baseY, viewportY, cursorX, cursorY } = buffer.active
  return {
    cols,
    cursorX,
    cursorY: baseY + cursorY,
    unavailable: cursorHidden() || viewportY !== baseY,
    char: (x, y) => buffer.active.getLine(y)?.getCell(x)?.getChars() ?? '',
  }
}

export function typingPrediction(terminal: Terminal, cursor: CursorFollower): TypingPrediction {
  const predictor = new TypingPredictor()
  const layer = document.createElement('div')
  layer.className = 'terminal-prediction'
  layer.setAttribute('aria-hidden', 'true')
  terminal.element?.querySelector('.xterm-screen')?.append(layer)
  let timer: ReturnType<typeof setTimeout> | undefined

  /** The first key since the last control input, while the program has not shown it. */
  let unseen: { x: number; y: number; char: string } | undefined
  /** The line on which the program shows what is typed. */
  let echoing: number | undefined

  /** Where the cursor will stand once the program has shown all that was typed. */
  let ahead: { x: number; y: number; at: number } | undefined

  const look = () => predictionScreen(terminal, () => cursor.hidden)

  function isSecret({ cursorX, cursorY }: PredictionScreen): boolean {
    const line = terminal.buffer.active.getLine(cursorY)?.translateToString(false, 0, cursorX)
    return SECRET_PROMPT.test(line ?? '')
  }

  function cursorAhead({ cursorX, cursorY }: PredictionScreen, now: number): number {
    const isUnderWay = ahead?.y === cursorY && now - ahead.at < SHOWN_BY_THEN
    return isUnderWay ? Math.max(ahead!.x, cursorX) : cursorX
  }

  function watchEcho({ cursorX, cursorY, char }: PredictionScreen): void {
    if (!unseen || unseen.y !== cursorY || cursorX <= unseen.x) return
    if (char(unseen.x, unseen.y) !== unseen.char) return
    echoing = unseen.y
    unseen = undefined
  }

  function check(): void {
    const screen = look()
    watchEcho(screen)
    predictor.check(screen, performance.now())
    draw()
  }

  function draw(): void {
    clearTimeout(timer)
    layer.replaceChildren()
    const { predictions, deadline } = predictor
    if (deadline === undefined || !layer.isConnected) return
    timer = setTimeout(check, Math.max(0, deadline - performance.now()))
    if (predictions[0]?.y !== echoing) return

    const width = layer.clientWidth / terminal.cols
    const height = layer.clientHeight / terminal.rows
    const { fontFamily = 'monospace', fontSize = 13, theme } = terminal.options
    Object.assign(layer.style, {
      font: `${fontSize}px/${height}px ${fontFamily}`,
      color: theme?.foreground ?? '',
    })
    for (const { x, y, char } of predictions) {
      const box = document.createElement('span')
      box.textContent = char
      Object.assign(box.style, {
        left: `${x * width}px`,
        top: `${(y - terminal.buffer.active.viewportY) * height}px`,
        width: `${width}px`,
        height: `${height}px`,
        background: theme?.background ?? '',
      })
      layer.append(box)
    }
  }

  const listeners = [terminal.onWriteParsed(check), terminal.onScroll(draw)]

  return {
    input(data) {
      const screen = look()
      if (CONTROL.test(data)) {
        unseen = undefined
        echoing = undefined
      } else if (echoing !== screen.cursorY) {
        const [char = ''] = data
        unseen ??= { x: screen.cursorX, y: screen.cursorY, char }
      }
      const now = performance.now()
      const unavailable = screen.unavailable || isSecret(screen)
      const cursorX = cursorAhead(screen, now)
      predictor.typed(data, { ...screen, cursorX, unavailable }, now)
      const steps = [...data].map((char) => (char === BACKSPACE ? -1 : 1))
      const x = steps.reduce((place, step) => place + step, cursorX)
      ahead = CONTROL.test(data) ? undefined : { x, y: screen.cursorY, at: now }
      draw()
    },
    measured: (ms) => predictor.measured(ms),
    reset() {
      predictor.clear()
      unseen = undefined
      echoing = undefined
      ahead = undefined
      draw()
    },
    dispose() {
      clearTimeout(timer)
      for (const listener of listeners) listener.dispose()
      layer.remove()
    },
  }
}
