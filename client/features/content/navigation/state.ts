/** What the parts of the navigation share: the window's write state, and what they work with. */

import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { ContentJournal } from '@zarvo/modules/content-journal'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { useLocale, useTranslated } from '@zarvo/ui/messages'
import { computed, shallowReactive, shallowRef } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentStore } from '../store/index.ts'
import { createTimers } from './timers.ts'

export type NavigationState = ReturnType<typeof createState>

export function newContentId(): string {
  return crypto.randomUUID()
}

export function createState(store: ContentStore, bridge: ContentBridge, journal: ContentJournal) {
  const locale = useLocale()
  const error = shallowRef('')
  const notice = shallowRef('')
  const pending = shallowRef<readonly ContentOperation[]>([])
  const unsaved = shallowReactive(new Set<string>())
  const deletedIds = shallowReactive(new Set<string>())
  const movedIds = shallowReactive(new Set<string>())
  const titleFocus = shallowRef<string>()
  const textFocus = shallowRef<string>()

  /** Start-ups that are under way; whatever writes waits for them. */
  const startups = shallowReactive(new Set<Promise<void>>())
  /** What the window does now. Beside an operation that is being sent others can be made. */
  const acting = shallowRef<'sending' | 'step'>()
  const busy = computed(() => acting.value !== undefined || startups.size > 0)
  const isAlone = computed(() => acting.value === 'step' || startups.size > 0)
  const blocked = computed(() => !store.home || (isAlone.value && pending.value.length === 0))
  const isWriting = (id: string) =>
    busy.value &&
    pending.value.some(({ commands }) => commands.some((command) => command.id === id))

  return {
    store,
    bridge,
    journal,
    timers: createTimers(),
    locale,
    messages: () => contentMessages(locale.value),
    /** Words a reason that stands inside another text; one alone is translated where it shows. */
    translated: useTranslated(),

    error,
    notice,
    pending,
    unsaved,
    deletedIds,
    movedIds,
    titleFocus,
    textFocus,
    busy,
    blocked,
    isSaving: (id: string) => store.isPredictedCreate(id) || isWriting(id),

    /** Marks the window as starting up for as long as the action runs. */
    async startUp(action: () => Promise<void>): Promise<void> {
      let end = () => {}
      const startup = new Promise<void>((resolve) => {
        end = resolve
      })
      startups.add(startup)
      try {
        await action()
      } finally {
        startups.delete(startup)
        end()
      }
    },

    /** Resolves once no start-up runs. */
    async started(): Promise<void> {
      while (startups.size > 0) await Promise.all(startups)
    },

    /** Marks the window as busy with one step, whose messages replace earlier ones. */
    async act<Value>(
      action: () => Promise<Value>,
      as: 'sending' | 'step' = 'step',
    ): Promise<Value> {
      acting.value = as
      error.value = ''
      notice.value = ''
      try {
        return await action()
      } finally {
        acting.value = undefined
      }
    },
  }
}
