/** The editor of a note on a canvas: it loads with the first card, and the next ones show at once. */
import { defineAsyncComponent } from 'vue'

export const NoteCard = defineAsyncComponent(() => import('./NoteCard.vue'))
