/**
 * A menu or dialog in a small view would be cut at the edges of its frame. While one is open, the window
 * lifts the frame over the screen, and the view's content stays drawn over the place that it left.
 */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'

/** A sheet that another one follows within so many milliseconds leaves the frame lifted. */
const PAUSE = 150

const DIALOGS = 'dialog.editor-dialog[open]:not(.editor-dialog-nonmodal)'
const POPUPS = '.editor-menu-popup, [data-editor-menu-popup]'

export interface Sheets {
  /** The window says where the frame's own place is. */
  place(box: unknown): void
}

/** `always` lifts for whatever floats; otherwise only what is laid out as a sheet needs it. */
export function watchSheets(always: boolean, post: (message: JsonObject) => void): Sheets {
  const root = document.documentElement
  const hold = document.createElement('style')
  let isOpen = false
  let closing: ReturnType<typeof setTimeout> | undefined
  let fill = ''

  function holdAt(box: JsonObject): void {
    const pixels = (side: string) => `${Number.isFinite(box[side]) ? box[side] : 0}px`
    const sides = ['left', 'top', 'width', 'height'].map((side) => `${side}:${pixels(side)}`)
    const rules = [...sides, 'position:fixed', 'margin:0', 'background:transparent']
    const important = (list: string[]) => list.map((rule) => `${rule}!important`).join(';')
    hold.textContent = `:root{background:transparent!important}body{${important([...rules, `box-shadow:inset 0 0 0 100vmax ${fill}`])}}`
    document.head.append(hold)
  }

  function open(): void {
    isOpen = true
    root.toggleAttribute('data-lifted', true)
    if (!hold.isConnected) {
      fill = groundColor()
      holdAt({ left: 0, top: 0, width: root.clientWidth, height: root.clientHeight })
    }
    post({ kind: 'plugin-ui-sheet', open: true })
  }

  function close(): void {
    isOpen = false
    root.removeAttribute('data-lifted')
    post({ kind: 'plugin-ui-sheet', open: false })
  }

  function look(): void {
    clearTimeout(closing)
    const lifts = always || root.hasAttribute('data-sheets')
    const floats = lifts && document.querySelector(`${DIALOGS}, ${POPUPS}`) !== null
    if (floats && !isOpen) open()
    if (!floats && isOpen) closing = setTimeout(close, PAUSE)
  }
  const changes = { attributeFilter: ['open', 'data-sheets'], childList: true, subtree: true }
  new MutationObserver(look).observe(document, changes)

  return {
    place(box) {
      if (isOpen && box) holdAt(fieldsOf(box))
      if (!isOpen && !box) hold.remove()
    },
  }
}

/** What the view's content stands on, which has to go on behind it while the frame is transparent. */
function groundColor(): string {
  const colors = [document.body, document.documentElement].map(
    (element) => getComputedStyle(element).backgroundColor,
  )
  return (
    colors.find((color) => color !== 'transparent' && color !== 'rgba(0, 0, 0, 0)') ?? 'transparent'
  )
}
