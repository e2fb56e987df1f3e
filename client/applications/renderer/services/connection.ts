/** Says so when this page is no longer connected to Zarvo, and how it is again. */
import { onPageRefused, type PageRefusal, reloadEditor } from '@zarvo/modules/daemon-bridge'
import { useErrorsStore } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose } from 'vue'
import { shellMessages } from '../messages.ts'

export function watchConnection(): void {
  const errors = useErrorsStore()
  const texts = useMessages(shellMessages)
  let told: PageRefusal | undefined
  onScopeDispose(
    onPageRefused((refusal) => {
      // The page finds out again with every try.
      if (refusal === told) return
      told = refusal
      const { reload, ...reasons } = texts.value.disconnected
      const { title, message } = reasons[refusal]
      errors.report(message, {
        source: title,
        key: 'disconnected',
        // Loaded anew, it would trust whoever has the address by now.
        ...(refusal === 'replaced' && { action: { label: reload, run: reloadEditor } }),
      })
    }),
  )
}
