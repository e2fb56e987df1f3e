import { errorMessage } from '@zarvo/basics/error-message'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'

export interface ErrorAction {
  /** The text of its button. */
  label: string
  run(): unknown
}

export interface ErrorReport {
  /** Who failed: the title of the notice. */
  source: string
  /** At most one entry stands under a key; the source and the message together unless given. */
  key?: string
  /** Nothing failed: the person is only told. */
  tone?: 'neutral'
  action?: ErrorAction
  /** Called when the person dismisses the entry, also by starting its action. */
  dismiss?: () => void
}

export interface ErrorEntry extends Readonly<ErrorReport> {
  readonly id: number
  readonly key: string
  readonly message: string
  /** How often this failure was reported while the entry stood. */
  readonly count: number
}

export const useErrorsStore = defineStore('errors', () => {
  /** Oldest first. Entries are never changed, only replaced. */
  const entries = shallowRef<readonly ErrorEntry[]>([])
  let lastId = 0

  /** Shows a failure and returns the id of the entry that stands for it. */
  function report(message: string, options: ErrorReport): number {
    const { source, tone, action, dismiss } = options
    const key = options.key ?? `${source}:${message}`
    const standing = entries.value.find((entry) => entry.key === key)
    if (standing?.message === message) {
      const repeated = { ...standing, count: standing.count + 1, action, dismiss }
      entries.value = entries.value.map((entry) => (entry === standing ? repeated : entry))
      return standing.id
    }
    const id = ++lastId
    entries.value = [
      ...entries.value.filter((entry) => entry !== standing),
      { id, key, message, count: 1, source, tone, action, dismiss },
    ]
    return id
  }

  /** For the reporter: the failure is over. */
  function clear(key: string): void {
    entries.value = entries.value.filter((entry) => entry.key !== key)
  }

  function dismiss(id: number): void {
    const dismissed = entries.value.find((entry) => entry.id === id)
    if (!dismissed) return
    entries.value = entries.value.filter((entry) => entry !== dismissed)
    dismissed.dismiss?.()
  }

  /** Runs an entry's action in the entry's place; a failing action brings a new one to try again. */
  async function act(id: number): Promise<void> {
    const entry = entries.value.find((candidate) => candidate.id === id)
    if (!entry?.action) return
    dismiss(id)
    try {
      await entry.action.run()
    } catch (failure) {
      report(errorMessage(failure), entry)
    }
  }

  return { entries, report, clear, dismiss, act }
})
