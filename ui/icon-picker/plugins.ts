/** What the window's application installs once, at its start. */
import type { Plugin } from 'vue'
import { TABLER_ICONS_KEY } from '../icons/index.ts'
import { tablerIcon } from './tabler.ts'

/** Lets picked icons draw anywhere in the application. */
export const tablerIconsPlugin: Plugin = {
  install: (app) => {
    app.provide(TABLER_ICONS_KEY, tablerIcon)
  },
}

const followed = new WeakSet<Document>()

/**
 * Lets bound texts follow every keystroke while an input method composes a word. The framework marks
 * the field and holds its updates back until the composition ends; this takes the mark away.
 */
export const compositionPlugin: Plugin = {
  install: () => {
    if (typeof document === 'undefined' || followed.has(document)) return
    followed.add(document)
    document.addEventListener('compositionstart', ({ target }) => {
      if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) {
        Object.assign(target, { composing: false })
      }
    })
  },
}
