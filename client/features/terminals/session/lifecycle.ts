/** Starting and ending the view's terminal: one after another, however fast they are asked for. */
import { Queue } from '@zarvo/basics/queue'
import type { TerminalCreation } from '@zarvo/contracts/daemon/terminals'
import type { Attachment } from './attachment.ts'
import { accepted } from './bridge.ts'
import type { SessionView } from './view.ts'

export interface LifecycleOwner {
  readOnly: () => boolean
  /** Nothing is created before this has succeeded. */
  beforeStart: (id: string) => Promise<unknown>
  /** The id of a terminal that is about to be created. */
  chosen: (id: string) => void
  creation: () => Omit<TerminalCreation, 'id'>
}

export function createLifecycle(view: SessionView, attachment: Attachment, owner: LifecycleOwner) {
  const { state } = view
  const steps = new Queue()

  async function create(): Promise<void> {
    if (view.isDisposed || owner.readOnly()) return
    const id = crypto.randomUUID()
    await owner.beforeStart(id)
    if (view.isDisposed) return
    view.id = id
    owner.chosen(id)
    Object.assign(state, { running: false, status: 'Starting…', error: '', title: '' })
    await accepted(view.bridge().create({ id, ...owner.creation() }))
    attachment.attach()
  }

  const listed = async () => (await accepted(view.bridge().list())).find(({ id }) => id === view.id)

  async function startNow(restart: boolean): Promise<void> {
    const terminal = view.id ? await listed() : undefined
    if (terminal?.running && !restart) return attachment.attach()
    if (terminal?.running) await accepted(view.bridge().terminate(view.id))
    await create()
  }

  return {
    /** Attaches the terminal that there is, or makes one. */
    async initialize(): Promise<void> {
      if (view.isDisposed) return
      if (view.id) return attachment.attach()
      await steps.run(create).catch(view.report)
    },

    async start(restart = false): Promise<void> {
      attachment.stop()
      Object.assign(state, { unavailable: false, running: false, status: 'Starting…' })
      await steps.run(() => startNow(restart)).catch(view.report)
    },

    /** Answers whether the terminal is gone. */
    terminate: (): Promise<boolean> =>
      steps.run(async () => {
        if (!view.id) return true
        try {
          if (await listed()) await accepted(view.bridge().terminate(view.id))
        } catch (failure) {
          view.report(failure)
          return false
        }
        attachment.stop()
        Object.assign(state, { running: false, status: 'Stopped' })
        return true
      }),
  }
}
