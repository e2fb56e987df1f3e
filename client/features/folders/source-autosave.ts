/** Saves what is typed into files shortly after the typing stops, one file at a time. */
import { onScopeDispose, watch } from 'vue'

/** Milliseconds from the last edit. */
const PAUSE = 600

export interface AutosaveOptions {
  /** Nothing can be saved now. */
  blocked: () => boolean
  saving: (path: string) => boolean
  /** The file belongs to the open folder. */
  known: (path: string) => boolean
  /** The open folder, whose drafts alone are saved. */
  project: () => string | undefined
  save: (path: string) => Promise<void>
}

/** An edit puts a new record in the place of the file's draft. */
export function useSourceAutosave(drafts: ReadonlyMap<string, object>, options: AutosaveOptions) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  /** In the order in which they became due. */
  const pending = new Set<string>()
  /** Files in which an input method is writing. */
  const composing = new Set<string>()
  let isDraining = false
  let isOver = false

  function cancel(path: string): void {
    clearTimeout(timers.get(path))
    timers.delete(path)
    pending.delete(path)
  }

  function cancelAll(): void {
    for (const path of [...timers.keys(), ...pending]) cancel(path)
  }

  function schedule(path: string): void {
    cancel(path)
    if (isOver || !drafts.has(path)) return
    const due = () => {
      timers.delete(path)
      pending.add(path)
      void drain()
    }
    timers.set(path, setTimeout(due, PAUSE))
  }

  async function drain(): Promise<void> {
    if (isDraining) return
    isDraining = true
    try {
      while (!options.blocked() && !isOver) {
        const path = [...pending].find((due) => !composing.has(due) && !options.saving(due))
        if (path === undefined) break
        pending.delete(path)
        // One after another: each may change what the next one is joined with.
        // oxlint-disable-next-line no-await-in-loop
        if (options.known(path)) await options.save(path)
      }
    } finally {
      isDraining = false
    }
  }

  watch(
    () => new Map(drafts),
    (now, before) => {
      for (const [path, draft] of now) if (before.get(path) !== draft) schedule(path)
      for (const path of before.keys()) if (!now.has(path)) cancel(path)
    },
  )
  watch(options.blocked, (isBlocked) => {
    if (!isBlocked) void drain()
  })
  watch(options.project, (project) => {
    cancelAll()
    if (project === undefined) return
    for (const path of drafts.keys()) if (options.known(path)) schedule(path)
  })
  onScopeDispose(() => {
    isOver = true
    cancelAll()
  })

  return {
    cancel,
    isComposing: (path: string): boolean => composing.has(path),
    composing(path: string, isActive: boolean): void {
      if (path === '') return
      if (isActive) composing.add(path)
      else {
        composing.delete(path)
        schedule(path)
      }
    },
    /** Saves the file as soon as that can be. */
    defer(path: string): void {
      pending.add(path)
      void drain()
    },
    /** A file's draft goes on under another path. */
    rename(from: string, to: string): void {
      if (composing.delete(from)) composing.add(to)
    },
  }
}
