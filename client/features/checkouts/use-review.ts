/** Which checkout of a folder is reviewed, and what it is compared with. */
import type { CheckoutComparison } from '@zarvo/contracts/daemon/checkouts'
import type { SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { useMessages } from '@zarvo/ui/messages'
import { computed, ref, watch } from 'vue'
import { checkoutMessages } from './messages.ts'

/** The folder's own checkout. */
const HOME = 'home'

export type Review = ReturnType<typeof useReview>

/**
 * The choice is held as an id and looked up in the current list, so a checkout's name and label
 * follow the list without being stored here.
 */
export function useReview(
  checkouts: () => SourceSession['checkouts'],
  /** What the folder's own checkout is called. */
  homeName: () => string,
) {
  const texts = useMessages(checkoutMessages)
  const id = ref(HOME)
  const comparison = ref<CheckoutComparison>('all')

  // The folder's own checkout gets its option separately, so an entry with its id would be offered
  // twice.
  const others = computed(() => checkouts().filter((checkout) => checkout.id !== HOME))
  // Undefined stands for the folder's own checkout; request() then leaves the id out.
  const reviewed = computed(() => others.value.find((checkout) => checkout.id === id.value))
  // A chosen checkout that has left the list can't be asked about any more, so the choice falls
  // back to the folder's own.
  watch(others, () => {
    if (!reviewed.value) id.value = HOME
  })

  return {
    id,
    comparison,
    name: computed(() => reviewed.value?.name ?? homeName()),
    /** What the service is asked about. */
    request: () => ({ ...(reviewed.value && { id: reviewed.value.id }), mode: comparison.value }),
    checkoutOptions: computed(() => [
      { value: HOME, label: homeName() },
      ...others.value.map(({ id: value, name, archived }) => ({
        value,
        label: archived ? texts.value.archived(name) : name,
      })),
    ]),
    comparisonOptions: computed(() => {
      // The value 'all' stays the same under both labels; 'committed' is offered just for a
      // checkout other than the folder's own.
      const { all, sinceBase, committed, staged, unstaged } = texts.value.comparisons
      return [
        { value: 'all', label: reviewed.value ? sinceBase : all },
        ...(reviewed.value ? [{ value: 'committed', label: committed }] : []),
        { value: 'staged', label: staged },
        { value: 'unstaged', label: unstaged },
      ]
    }),
  }
}
