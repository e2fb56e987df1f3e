/*
 * Answers the messages of two views with one handler each, over one note that both share in
 * storage. A refresh sends back the current selection together with the note; a save stores the
 * note, then tells the asking view and shows a notification.
 */
import type { Plugin } from '@zarvo/plugin-sdk/worker-api'

/** What the page asks for. */
type Asked = { type: 'refresh' } | { type: 'save'; note: unknown }

const plugin: Plugin = {
  activate(api) {
    // Reads the locale at each save, so a change of language shows in the next notification.
    const savedText = () =>
      api.locale.read().toLowerCase().startsWith('pt')
        ? 'Nota de rascunho salva neste dispositivo.'
        : 'Scratch note saved on this device.'

    api.commands.register('inspect', () => api.views.open('selection'))

    for (const view of ['selection', 'sidebar']) {
      api.views.onMessage(view, async (message) => {
        const asked = message as Asked
        if (asked.type === 'refresh') {
          const [selection, note] = await Promise.all([
            api.selection.read(),
            api.storage.get('note'),
          ])
          await api.views.postMessage(view, { type: 'selection', selection, note })
        }
        // A note that is not a string is neither stored nor answered.
        if (asked.type === 'save' && typeof asked.note === 'string') {
          await api.storage.set('note', asked.note)
          await api.views.postMessage(view, { type: 'saved' })
          await api.notifications.show(savedText())
        }
      })
    }
    console.log('Selection Inspector activated')
  },
}
export default plugin
