/** The programs that go on in the worker, with the last of what each wrote. */
import { computed, ref, shallowReactive } from 'vue'
import type { Ask } from '../bridge.ts'
import type { ClusterTexts } from '../messages/en-US.ts'
import { type Health, type Session, SESSION_OUTPUT, type Told } from '../protocol.ts'

export function useSessions(ask: Ask, texts: () => ClusterTexts['sessions']) {
  // Only the map is reactive, not the sessions in it. A change has to put in a new object with
  // `set`; altering a held one would not be seen.
  const held = shallowReactive(new Map<string, Session>())
  const activeId = ref('')
  const listeners = new Set<(id: string, data: string) => void>()

  return {
    all: computed(() => [...held.values()]),
    activeId,
    active: computed(() => held.get(activeId.value)),

    healthOf({ running, exitCode, error }: Session): Health {
      const words = texts()
      // The order decides: exit code 137 is a failed exit even if there is an error as well, code
      // 0 with an error is shown as the error, and only 0 without one is completed. No code at all
      // means stopped.
      if (running) return { tone: 'success', label: words.running }
      if (exitCode) return { tone: 'danger', label: words.failedExit(exitCode) }
      if (error) return { tone: 'danger', label: words.error }
      return exitCode === 0
        ? { tone: 'info', label: words.completed }
        : { tone: 'neutral', label: words.stopped }
    },

    /** Its first output may have come before it. */
    add(session: Session): void {
      // What is already held wins over the answer, as the stream may have brought newer output and
      // state by then.
      held.set(session.id, { ...session, ...held.get(session.id) })
      activeId.value = session.id
    },

    replace(sessions: readonly Session[]): void {
      held.clear()
      for (const session of sessions) held.set(session.id, session)
      // The active session stays so if it is still listed. Otherwise the first one takes its
      // place, or none if the list is empty.
      if (!held.has(activeId.value)) activeId.value = sessions[0]?.id ?? ''
    },

    /** Answers what to say of a session that has ended. */
    hear({
      id,
      label,
      pty,
      data,
      ...state
    }: Extract<Told, { type: 'stream' }>): string | undefined {
      // May be missing, since output can arrive before the session itself. Label and `pty` then
      // come from the message or a default, and later messages do not change them.
      const before = held.get(id)
      const { running, exitCode, error } = state
      held.set(id, {
        id,
        label: before?.label ?? label ?? texts().session,
        pty: before?.pty ?? pty ?? false,
        output: ((before?.output ?? '') + data).slice(-SESSION_OUTPUT),
        running,
        exitCode,
        ...(error && { error }),
      })
      // Output makes a session active only when none is, so it does not take the person away from
      // the one they look at.
      activeId.value ||= id
      // Listeners get just the new piece, while the held output is cut to its last
      // `SESSION_OUTPUT` characters.
      for (const listener of listeners) listener(id, data)
      return running ? undefined : texts().ended(exitCode)
    },
    /** Hears of new output. Answers how to stop. */
    onOutput(listener: (id: string, data: string) => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    async stop(): Promise<void> {
      const id = activeId.value
      await ask('stop', { id })
      // Removed only after the worker has answered; if stopping fails, the session stays listed.
      held.delete(id)
      // A map keeps the order of insertion, so this is the one held longest, or the empty string
      // when none is left.
      const [next = ''] = held.keys()
      activeId.value = next
    },
  }
}
