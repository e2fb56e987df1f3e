/** Moves, copies and shortcuts of items: the rules, the window's clipboard, and the dialogs. */
import { defineAsyncComponent } from 'vue'

export { useContentClipboardStore } from './clipboard-store.ts'
export { contentLink } from './clipboard-text.ts'
export { default as ContentMoveConfirm } from './ContentMoveConfirm.vue'
export { default as ContentPaste, type PasteTarget } from './ContentPaste.vue'
export {
  above,
  type Container,
  containerOf,
  holders,
  isContainer,
  outermost,
} from './containers.ts'
export { keyLetter } from './key-letter.ts'
export { useContentMovesStore } from './moves-store.ts'
export { displayedName } from './names.ts'
export { isRefused, moveRoute, shortcutProblem } from './routes.ts'
export { MAX_PASTED_LINKS, textLines } from './text-lines.ts'

/**
 * The dialog's code is fetched when it is first rendered, so importing this index for a store or a
 * rule doesn't load it. Exporting it like `ContentMoveConfirm`, or importing it directly in code
 * that loads early, would undo that.
 */
export const ContentMoveDialog = defineAsyncComponent(() => import('./ContentMoveDialog.vue'))
