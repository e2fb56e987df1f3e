/**
 * The modal dialogs that are open, the topmost last. The platform lets nobody reach anything outside
 * the topmost one, so whatever has to stay within reach must be shown inside it.
 */
import { shallowReactive } from 'vue'

export const openModals = shallowReactive<HTMLDialogElement[]>([])

export function removeModal(dialog: HTMLDialogElement): void {
  const place = openModals.indexOf(dialog)
  if (place >= 0) openModals.splice(place, 1)
}
