/**
 * What Git says of a folder's checkout, and the diffs of its files as they are needed. An answer that
 * was asked for before the last request never shows.
 */
import type {
  ChangedFile,
  CheckoutChanges,
  CheckoutComparison,
  RepositoryChanges,
} from '@zarvo/contracts/daemon/checkouts'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, ref, shallowReactive, shallowRef } from 'vue'
import { compileFileFilter } from './file-filter.ts'
import { checkoutMessages } from './messages.ts'

export type CheckoutBridge = Pick<ReturnType<typeof sourceBridge>, 'workCheckout'>

export interface ListedFile {
  /** Names the file among those of all repositories. */
  key: string
  repository: string
  file: ChangedFile
}

export interface ListedRepository extends Omit<RepositoryChanges, 'files'> {
  files: ListedFile[]
}

export interface DiffCounts {
  additions: number
  deletions: number
}

export type Changes = ReturnType<typeof useChanges>

/**
 * refresh() reads the list of files and diffOf() the text of one of them; both ask with whatever
 * request() answers at that moment. The lists and totals are computed from the last answer.
 */
export function useChanges(
  bridge: () => CheckoutBridge,
  /** What is compared; without an id, the folder's own checkout. */
  request: () => { id?: string; mode: CheckoutComparison },
) {
  const texts = useMessages(checkoutMessages)
  const answer = shallowRef<CheckoutChanges>()
  const notGit = ref(false)
  const isPending = ref(false)
  const error = ref('')
  const query = ref('')
  const regex = ref(false)
  /** Goes up with each answer, which makes the diffs that were read stale. */
  const snapshot = ref(0)
  const counted = shallowReactive(new Map<string, DiffCounts>())
  const diffs = new Map<string, Promise<string>>()
  // The number of the newest refresh. A refresh keeps its own number and writes nothing after its
  // await once the two differ.
  let epoch = 0
  // A count and not a flag, since several diffs may be under way at once.
  let reads = 0
  // Makes a refresh that still waits outdated, so that it changes nothing after the scope has
  // gone.
  onScopeDispose(() => (epoch += 1))

  const all = computed((): ListedRepository[] =>
    (answer.value?.repositories ?? []).map((entry) => {
      const repository = entry.repository.path
      // The key is a JSON pair, so that 'a' with 'b/c' and 'a/b' with 'c' stay apart; joined by a
      // slash, both would be 'a/b/c'.
      const files = entry.files.map((file) => ({
        key: JSON.stringify([repository, file.path]),
        repository,
        file,
      }))
      return { ...entry, files }
    }),
  )
  const filter = computed(() => compileFileFilter(query.value, regex.value))
  const repositories = computed(() => {
    const { matches } = filter.value
    // A file is found by its previous path too. In repository 'web', 'src/a.ts' is tried as it is
    // and as 'web/src/a.ts'; with an empty repository the second would be '/src/a.ts', so it is
    // left out.
    const isFound = ({ repository, file }: ListedFile) =>
      [file.path, file.previousPath].some(
        (path) =>
          path !== undefined &&
          (matches(path) || (repository !== '' && matches(`${repository}/${path}`))),
      )
    return all.value.map((entry) => ({ ...entry, files: entry.files.filter(isFound) }))
  })
  const files = computed(() => repositories.value.flatMap((entry) => entry.files))

  // Sums up the unfiltered list, where an entry in counted takes the place of the file's own
  // counts. With 3 additions in one file and none known for another that isn't binary, additions
  // is 3 and isKnown is false.
  const totals = computed(() => {
    const sum = { files: 0, additions: 0, deletions: 0, isKnown: true }
    for (const { key, file } of all.value.flatMap((entry) => entry.files)) {
      const { additions, deletions } = counted.get(key) ?? file
      sum.files += 1
      sum.additions += additions ?? 0
      sum.deletions += deletions ?? 0
      if (additions === undefined && !file.binary) sum.isKnown = false
    }
    return sum
  })

  async function refresh(): Promise<void> {
    const own = ++epoch
    isPending.value = true
    error.value = ''
    try {
      const result = await bridge().workCheckout({ action: 'changes', ...request() })
      if (epoch !== own) return
      if (!result.ok) throw new Error(result.error)
      // Reached after a good answer alone, so a failed refresh leaves the former list and its
      // diffs in place.
      diffs.clear()
      counted.clear()
      answer.value = result.value.changes
      notGit.value = result.value.notGit ?? false
      snapshot.value += 1
    } catch (failure) {
      if (epoch === own) error.value = errorMessage(failure)
    } finally {
      if (epoch === own) isPending.value = false
    }
  }

  async function readDiff({ repository, file }: ListedFile): Promise<string> {
    reads += 1
    try {
      const asked = { action: 'diff' as const, ...request(), repository, file: file.path }
      const result = await bridge().workCheckout(asked)
      if (!result.ok) throw new Error(result.error)
      // The folder may have stopped being a Git checkout since it was listed; without this, that
      // would pass for an empty diff.
      if (result.value.notGit) throw new Error(texts.value.noLongerGit)
      return result.value.diff ?? ''
    } finally {
      reads -= 1
    }
  }

  return {
    answer,
    notGit,
    isPending,
    error,
    query,
    regex,
    filter,
    repositories,
    files,
    totals,
    snapshot,
    counted,
    refresh,
    isReading: () => reads > 0,
    /** Something else is compared now. */
    drop(): void {
      answer.value = undefined
      notGit.value = false
      counted.clear()
      diffs.clear()
    },
    /** Files leave the page as they are scrolled away; their diffs are read once all the same. */
    diffOf(file: ListedFile): Promise<string> {
      // The map holds promises and not texts, so callers that come while a diff is being read
      // share one request.
      const known = diffs.get(file.key)
      if (known) return known
      const diff = readDiff(file)
      diffs.set(file.key, diff)
      diff.catch(() => {
        // A failed read is forgotten, and the next call asks again. The comparison spares a newer
        // promise that was stored after the map had been cleared.
        if (diffs.get(file.key) === diff) diffs.delete(file.key)
      })
      return diff
    },
  }
}
