/** What the person can do about changes that could not be merged. */
import type { SyncAttention } from '@zarvo/contracts/daemon/account'
import { useErrorsStore } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { accountMessages } from '../messages/index.ts'
import { downloadJson } from '../screens/download-json.ts'
import { useAccountStore, type AttentionChoice } from '../store/index.ts'

export type AttentionAction = AttentionChoice | 'export'

export function useAttention() {
  const account = useAccountStore()
  const errors = useErrorsStore()
  const messages = useMessages(accountMessages)

  function describe({ from, problem }: SyncAttention): string {
    const { fromHere, fromElsewhere } = messages.value.attention
    return (from === 'this-device' ? fromHere : fromElsewhere)[problem]
  }

  function actions({ from }: SyncAttention): { id: AttentionAction; label: string }[] {
    const texts = messages.value.attention
    return [
      { id: 'retry', label: texts.retry },
      { id: 'keep', label: from === 'this-device' ? texts.discard : texts.keep },
      { id: 'export', label: texts.export },
    ]
  }

  /** Tells what came of it through the errors store; fails when the service could not be asked. */
  async function run(item: SyncAttention, action: AttentionAction): Promise<void> {
    const { attention: texts, statusItem } = messages.value
    const entry = { source: statusItem.name, key: `sync-attention:${item.commitId}` }
    if (action === 'export') {
      try {
        downloadJson(await account.exportAttention(item), fileNameOf(item.title))
      } catch {
        errors.report(texts.exportFailed, entry)
      }
    } else if (await account.resolveAttention(item, action)) {
      errors.clear(entry.key)
    } else {
      errors.report(texts.stillOpen, entry)
    }
  }

  return { describe, actions, run }
}

/** The title without the characters that some systems allow in no file's name. */
function fileNameOf(title: string): string {
  return `${title.replace(/[\\/:*?"<>|]+/g, ' ').trim() || 'zarvo-sync'}.json`
}
