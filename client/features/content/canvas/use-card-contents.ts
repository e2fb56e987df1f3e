/**
 * The notes and files that a canvas's cards show. Most of them the window holds already; the others are
 * read from their stores, four at a time and each once.
 */
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type {
  CanvasResource,
  ContentResource,
  FileResource,
  PageResource,
} from '@zarvo/content-domain/resources'
import { computed, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'

export type CardContent = PageResource | FileResource

const READERS = 4

const keyOf = ({ storeId, resourceId }: ContentReference) => `${storeId}:${resourceId}`
const cardContent = (item: ContentResource | undefined): CardContent | undefined =>
  item?.kind === 'page' || item?.kind === 'file' ? item : undefined

export function useCardContents(navigation: ContentNavigation, canvas: () => CanvasResource) {
  const read = shallowRef<ReadonlyMap<string, CardContent>>(new Map())
  const resolving = ref(false)
  const held = ({ resourceId }: ContentReference) => cardContent(navigation.resource(resourceId))
  const elsewhere = computed(
    () =>
      new Map(
        canvas()
          .graph.cards.filter(({ target }) => !held(target))
          .map(({ target }) => [keyOf(target), target]),
      ),
  )
  /** Answers to an older reading are dropped. */
  let latest = 0

  async function resolve(): Promise<void> {
    // Each reading takes a number. Once a newer one has started, this one asks for nothing more
    // and leaves both the results and the resolving flag to its successor.
    const reading = ++latest
    resolving.value = true
    const found = new Map<string, CardContent>()
    // One iterator is shared by all readers, so each takes the next entry that none has taken.
    // With an iterator of their own, every reader would go through the whole list.
    const queue = elsewhere.value.entries()
    const readNext = async () => {
      for (const [key, reference] of queue) {
        if (reading !== latest) return
        try {
          const item = cardContent(await navigation.bridge.request({ method: 'read', reference }))
          if (item) found.set(key, item)
        } catch {
          // The card says that its content is unavailable.
        }
      }
    }
    await Promise.all(Array.from({ length: READERS }, readNext))
    if (reading !== latest) return
    // Replaced as a whole, so a target that failed this time loses what an earlier reading had
    // found for it.
    read.value = found
    resolving.value = false
  }

  // The sorted keys in one string change only when the set of targets does, so moving or
  // reordering cards starts no reading.
  watch(
    () => [...elsewhere.value.keys()].toSorted().join(),
    () => void resolve(),
    { immediate: true },
  )
  // Coming back to this canvas reads again, even when its targets are the same.
  watch(
    () => navigation.selectedId,
    (id) => {
      if (id === canvas().id) void resolve()
    },
  )
  // A reading still under way counts as old from here on, and its answers are dropped.
  onBeforeUnmount(() => latest++)

  return {
    resolving,
    contentOf: (target: ContentReference) => held(target) ?? read.value.get(keyOf(target)),
    async refresh(): Promise<void> {
      try {
        await navigation.refresh()
        await resolve()
      } catch (failure) {
        navigation.error = String(failure)
      }
    },
  }
}
