/**
 * Closes what the page's policy leaves open: calls between browsers reach any server. Each new frame has
 * them anew, so a view has no frames.
 */
export function closeWaysOut(): void {
  for (const name of Object.getOwnPropertyNames(window)) {
    if (/^(?:webkit)?RTC/.test(name)) Reflect.deleteProperty(window, name)
  }
  const removeFrames = () => {
    for (const frame of document.querySelectorAll('iframe, frame, object, embed')) frame.remove()
  }
  new MutationObserver(removeFrames).observe(document, { childList: true, subtree: true })
}
