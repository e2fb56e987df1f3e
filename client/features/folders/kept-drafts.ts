/**
 * Keeps on this device what is typed into a folder's files and the disk does not have yet: the window may
 * end while the folder is away. Whoever opens the folder next goes on with it.
 */
import type { ContentJournal } from '@zarvo/modules/content-journal'
import { onScopeDispose, watch } from 'vue'

/** What is saved sooner needs no keeping. In milliseconds. */
const PATIENCE = 1000
/** Keeping ten megabytes takes longer than a frame, and so is done every ten seconds at most. */
const LETTERS_PER_MS = 1000

/** No path has this character. */
const prefixOf = (folder: string) => `folder-draft:${folder}\0`

export function keepDrafts<Draft extends { code: string }>(
  folder: () => string,
  drafts: Map<string, Draft>,
  journal: ContentJournal,
  failed: (failure: unknown) => void,
) {
  /** As the journal has them, or is about to. */
  const kept = new Map<string, Draft>()
  let timer: ReturnType<typeof setTimeout> | undefined

  async function keep(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    const prefix = prefixOf(folder())
    const changes: Promise<void>[] = []
    for (const path of kept.keys()) {
      if (!drafts.has(path)) changes.push(journal.remove(prefix + path))
    }
    for (const [path, draft] of drafts) {
      if (kept.get(path) !== draft) changes.push(journal.put(prefix + path, draft))
    }
    kept.clear()
    for (const [path, draft] of drafts) kept.set(path, draft)
    await Promise.all(changes).catch(failed)
  }

  watch(
    () => new Map(drafts),
    (now) => {
      // What is on the disk must not come back later, over what was written there since.
      if ([...kept.keys()].some((path) => !now.has(path))) void keep()
      else if (now.size > 0 && timer === undefined) {
        const letters = [...now.values()].reduce((sum, { code }) => sum + code.length, 0)
        timer = setTimeout(() => void keep(), Math.max(PATIENCE, letters / LETTERS_PER_MS))
      }
    },
  )
  onScopeDispose(() => clearTimeout(timer))

  return {
    keep,
    /** Takes up what an earlier window left. Answers the files in question. */
    async takeUp(): Promise<string[]> {
      const prefix = prefixOf(folder())
      const left = await journal.entries(prefix)
      const taken = left.map(([key, draft]) => [key.slice(prefix.length), draft as Draft] as const)
      for (const [path, draft] of taken) {
        kept.set(path, draft)
        if (!drafts.has(path)) drafts.set(path, draft)
      }
      return taken.map(([path]) => path)
    },
  }
}
