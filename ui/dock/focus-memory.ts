/**
 * Where the person was in each tab's content, so that coming back to a tab goes on there. An editor that
 * only gets the focus back would begin at its first line.
 */
export function createFocusMemory() {
  const focused = new Map<string, WeakRef<HTMLElement>>()
  const carets = new WeakMap<HTMLElement, Range>()

  function keepCaret(element: EventTarget | null) {
    const selection = getSelection()
    if (!(element instanceof HTMLElement) || !selection?.rangeCount) return
    const caret = selection.getRangeAt(0)
    if (element.contains(caret.commonAncestorContainer)) carets.set(element, caret.cloneRange())
  }

  return {
    enter(id: string, { target }: FocusEvent): void {
      if (target instanceof HTMLElement) focused.set(id, new WeakRef(target))
    },
    leave: ({ target }: FocusEvent): void => keepCaret(target),
    /**
     * A content that goes out of sight gives up the selection. Left there, the browser would look through
     * the whole page, at every frame, for the nearest text that can be seen.
     */
    hide(panel: HTMLElement): void {
      const selection = getSelection()
      if (!selection || !panel.contains(selection.anchorNode)) return
      keepCaret(document.activeElement)
      selection.removeAllRanges()
    },
    /** Goes to `other` where the person was not in the content before. */
    back(id: string, other?: HTMLElement | null): void {
      const last = focused.get(id)?.deref()
      const element = last?.isConnected ? last : other
      if (!element) return
      const caret = carets.get(element)
      element.focus({ preventScroll: true })
      if (!caret || !element.contains(caret.commonAncestorContainer)) return
      getSelection()?.removeAllRanges()
      getSelection()?.addRange(caret)
    },
  }
}
