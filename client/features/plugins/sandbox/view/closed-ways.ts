/**
 * Closes what the page's policy leaves open: calls between browsers reach any server. Each new frame has
 * them anew, so a view has no frames, wherever it puts them. The view's own scripts can replace whatever
 * is looked up by name, so all that is used later is taken here.
 */
const { apply } = Reflect
const Observer = MutationObserver
const { observe } = Observer.prototype
const { attachShadow, remove } = Element.prototype
const { querySelectorAll: findInDocument } = Document.prototype
const { querySelectorAll: findInTree } = DocumentFragment.prototype
const FRAMES = 'iframe, frame, object, embed'
const EVERYWHERE = Object.assign(Object.create(null), { childList: true, subtree: true })

export function closeWaysOut(): void {
  for (const name of Object.getOwnPropertyNames(window)) {
    if (/^(?:webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name)
  }
  // A tree that markup hides can't be watched.
  for (const owner of [Document, Document.prototype, Element.prototype, ShadowRoot.prototype]) {
    for (const name of Object.getOwnPropertyNames(owner)) {
      if (/^write|Unsafe$/.test(name)) Reflect.deleteProperty(owner, name)
    }
  }
  watch(document, findInDocument)
  Element.prototype.attachShadow = function (this: Element, init) {
    const root = apply(attachShadow, this, [init])
    watch(root, findInTree)
    return root
  }
}

/** The markup of a view without trees that are hidden from the beginning. */
export const withoutHiddenTrees = (html: string): string =>
  html.replaceAll(/shadowrootmode/gi, 'data-$&')

function watch(root: Node, find: ParentNode['querySelectorAll']): void {
  const removeFrames = () => {
    const frames: ArrayLike<Element> = apply(find, root, [FRAMES])
    for (let at = 0, frame = frames[at]; frame; frame = frames[++at]) apply(remove, frame, [])
  }
  apply(observe, new Observer(removeFrames), [root, EVERYWHERE])
}
