/** The terminal in the page: the emulator in its surface, with everything that listens to it. */
import { cutText } from '@zarvo/basics/text'
import type { TerminalColors } from '@zarvo/contracts/daemon/terminals'
import { terminalAnsiColors } from '@zarvo/contracts/daemon/terminals'
import { leavesContent } from '@zarvo/ui/dock'
import { terminalTheme, themeSnapshot, watchTheme } from '@zarvo/ui/theme'
import { followClipboard } from '../terminal-clipboard.ts'
import { followCursor } from '../terminal-cursor.ts'
import { isCoarsePointer, touchKeyboard } from '../terminal-keyboard.ts'
import { typingPrediction } from '../terminal-prediction.ts'
import { terminalRenderer } from '../terminal-renderer.ts'
import { touchGestures } from '../terminal-touch.ts'
import { copyKey, createCopying, isPasteKey } from './copying.ts'
import { keepCursorInSight } from './cursor-in-sight.ts'
import { fontOf, openEmulator } from './emulator.ts'
import { createFitting } from './fitting.ts'
import type { Session } from './session.ts'
import { touchHooks } from './touching.ts'
import { createTyping, type Modifiers } from './typing.ts'
import type { TerminalBridge } from './bridge.ts'

const TITLE_UNITS = 120
const SMOOTH_MS = 80

/**
 * readOnly is asked afresh whenever control is checked, so its answer may change while the
 * terminal is mounted; screenReader is read once, when the emulator is opened.
 */
export interface MountedOwner {
  bridge: () => TerminalBridge
  readOnly: () => boolean
  swipeTab: () => boolean
  takeModifiers: () => Modifiers
  copyFailed: () => void
  /** The screen shows its first character. */
  painted: () => void
  selected: (has: boolean) => void
  screenReader: boolean
}

/**
 * Reads the theme as it is at the call, so a change of theme needs another call. The ansi list
 * follows the order of terminalAnsiColors.
 */
export function terminalColors(): TerminalColors {
  const theme = terminalTheme(themeSnapshot())
  const { foreground, background, cursor } = theme
  return { foreground, background, cursor, ansi: terminalAnsiColors.map((name) => theme[name]) }
}

export type MountedTerminal = ReturnType<typeof mountTerminal>

export function mountTerminal(surface: HTMLElement, session: Session, owner: MountedOwner) {
  const { state } = session
  const opened = openEmulator(surface, { screenReaderMode: owner.screenReader })
  const { emulator } = opened
  const ended = new AbortController()
  const controls = () => !owner.readOnly() && state.connected && state.lease !== undefined

  const stopRenderer = terminalRenderer(emulator, surface)
  const cursor = followCursor(emulator)
  const prediction = typingPrediction(emulator, cursor)
  const keyboard = emulator.textarea && touchKeyboard(emulator.textarea)
  const typing = createTyping(emulator, { push: session.push, takeModifiers: owner.takeModifiers })
  const copying = createCopying(emulator, {
    bridge: owner.bridge,
    subscription: session.subscription,
    copyFailed: owner.copyFailed,
    report: session.report,
  })
  const fitting = createFitting(surface, opened, (cols, rows) => {
    // What has ended belongs to whoever reads it, whose last line is often the one that matters.
    const hasEnded = !state.running && (state.connected || state.unavailable)
    // A size for a running program goes through the session, and so does one for a terminal still
    // starting, where running, connected and unavailable are all false. One that exited while
    // attached, or is unavailable, is resized here alone.
    if (hasEnded) emulator.resize(cols, rows)
    else void session.resize(cols, rows)
  })
  const stopScrolling = keepCursorInSight(surface, emulator)
  const stopGestures = touchGestures(
    surface,
    touchHooks(emulator, {
      cursor,
      readOnly: owner.readOnly,
      swipeTab: owner.swipeTab,
      showKeyboard: () => keyboard?.show(),
      tab: () => typing.key('tab'),
      copySelection: copying.copySelection,
    }),
  )
  // A view that only watches leaves the clipboard alone: the text is dropped unless the view is
  // connected, may write and holds the lease at that moment.
  followClipboard(emulator, (text) => {
    if (controls()) void copying.copy(text)
  })

  emulator.onData(typing.type)
  // Reports of the pointer in their oldest form, which has no text for places far off.
  emulator.onBinary((report) => {
    // Such a report carries a position as one character of 32 plus the column or row. Column 95
    // gives 127 and passes; column 96 gives 128, outside ASCII, so the whole report is dropped.
    if (/^[\0-\x7f]*$/.test(report)) typing.type(report)
  })
  emulator.onTitleChange((title) => (state.title = cutText(title.trim(), TITLE_UNITS)))
  emulator.onSelectionChange(() => owner.selected(emulator.hasSelection()))
  emulator.attachCustomKeyEventHandler((event) => {
    if (event.type !== 'keydown') return true
    if (leavesContent(event)) return false
    // Without a selection there is nothing to copy, so Ctrl+C is not taken for a copy and can
    // reach the program.
    const meaning = emulator.hasSelection() ? copyKey(event) : undefined
    // False keeps a paste key from the emulator, but its default is not prevented, so the browser
    // still fires the paste event that the listener below takes.
    if (!meaning) return !typing.isEdit(event) && !isPasteKey(event)
    event.preventDefault()
    copying.copySelection()
    // With the selection gone, the next Ctrl+C is left to the program instead of copying again.
    if (meaning === 'copy-and-clear') emulator.clearSelection()
    return false
  })
  // Capturing on the surface comes before the emulator's own paste listeners inside it. Stopping
  // the event here keeps the text from being pasted twice, and sends it through pasteText, which
  // removes Escapes.
  surface.addEventListener(
    'paste',
    (event) => {
      event.preventDefault()
      event.stopPropagation()
      typing.forget()
      copying.pasteText(event.clipboardData?.getData('text/plain') ?? '')
    },
    { capture: true, signal: ended.signal },
  )

  // Looks through the rows in view after parsed writes until one holds more than blanks. It then
  // unsubscribes before telling the owner, so painted is called at most once.
  const painting = emulator.onWriteParsed(() => {
    const { active } = emulator.buffer
    for (let row = 0; row < emulator.rows; row++) {
      if (
        !active
          .getLine(active.viewportY + row)
          ?.translateToString(true)
          .trim()
      )
        continue
      painting.dispose()
      owner.painted()
      return
    }
  })

  const setSmoothness = () => {
    const isStill = isCoarsePointer() || matchMedia('(prefers-reduced-motion: reduce)').matches
    emulator.options.smoothScrollDuration = isStill ? 0 : SMOOTH_MS
  }
  setSmoothness()
  for (const query of ['(pointer: coarse)', '(prefers-reduced-motion: reduce)']) {
    matchMedia(query).addEventListener('change', setSmoothness, { signal: ended.signal })
  }
  const stopTheme = watchTheme((snapshot) => {
    emulator.options.theme = terminalTheme(snapshot)
    const { fontSize } = fontOf(surface)
    // New colours need no new fit. A new font size changes how many cells fit, even when the
    // surface keeps its own size.
    if (fontSize === emulator.options.fontSize) return
    emulator.options.fontSize = fontSize
    fitting.schedule()
  })

  return {
    emulator,
    prediction,
    fit: fitting.schedule,
    copySelection: copying.copySelection,
    startedOver(): void {
      cursor.reset()
      prediction.reset()
    },
    focus: () => emulator.focus(),
    clear(): void {
      emulator.clear()
      emulator.focus()
    },
    key(name: string): void {
      keyboard?.quiet()
      typing.key(name)
    },
    async paste(): Promise<void> {
      keyboard?.quiet()
      typing.forget()
      await copying.paste()
    },
    keyboard: () => keyboard?.show(),
    // The emulator goes last, since the helpers were built on it, and prediction goes before the
    // cursor it was given. Aborting removes the paste and media query listeners.
    dispose(): void {
      ended.abort()
      stopTheme()
      stopGestures()
      stopScrolling()
      fitting.dispose()
      typing.dispose()
      keyboard?.dispose()
      prediction.dispose()
      cursor.dispose()
      stopRenderer()
      emulator.dispose()
    },
  }
}
