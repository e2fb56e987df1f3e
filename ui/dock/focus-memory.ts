/**
 * Where the person was in each tab's content, so that coming back to a tab goes on there. An editor that
 * only gets the focus back would begin at its first line.
 */
export function createFocusMemory() {
  const focused = new Map<string, WeakRef<HTMLElement>>()
  const carets = new WeakMap<HTMLElement, Range>()

  return {
    enter(id: string, { target }: FocusEvent): void {
      if (target instanceof HTMLElement) focused.set(id, new WeakRef(target))
    },
    leave({ target }: FocusEvent): void {
      const selection = getSelection()
      if (!(target instanceof HTMLElement) || !selection?.rangeCount) return
      const caret = selection.getRangeAt(0)
      if (target.contains(caret.commonAncestorContainer)) carets.set(target, caret.cloneRange())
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
