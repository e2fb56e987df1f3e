/** Says so when this page is no longer connected to Zarvo, and how it is again. */
import { onPageRefused, reloadEditor } from '@zarvo/modules/daemon-bridge'
import { useErrorsStore } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose } from 'vue'
import { shellMessages } from '../messages.ts'

export function watchConnection(): void {
  const errors = useErrorsStore()
  const texts = useMessages(shellMessages)
  onScopeDispose(
    onPageRefused((refusal) => {
      const { reload, ...told } = texts.value.disconnected
      const { title, message } = told[refusal]
      const isTold = errors.entries.some(({ key }) => key === 'disconnected')
      if (isTold) return
      errors.report(message, {
        source: title,
        key: 'disconnected',
        // Loaded anew, it would trust whoever has the address by now.
        ...(refusal === 'replaced' && { action: { label: reload, run: reloadEditor } }),
      })
    }),
  )
}
