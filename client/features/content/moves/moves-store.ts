/**
 * Takes items to another place: all of them or none. What other people would see, or see no longer,
 * waits for the person to agree.
 */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { useMessages } from '@zarvo/ui/messages'
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { above, type Container } from './containers.ts'
import { pasteCopies } from './copies.ts'
import { loadContents } from './loading.ts'
import { displayedName } from './names.ts'
import { isRefused, type MoveRoute, moveRoute } from './routes.ts'

export interface PendingMove {
  navigation: ContentNavigation
  /** Without those that are in the container already. */
  items: readonly ContentResource[]
  container: Container
  crossing: 'share' | 'transfer'
  /** Opens the container, so that what comes there shows. */
  reveal?: () => void
}

export const useContentMovesStore = defineStore('content-moves', () => {
  const texts = useMessages(contentMessages)
  const pending = shallowRef<PendingMove>()

  /** Answers whether the items go, now or once the person has agreed. */
  function move(
    navigation: ContentNavigation,
    items: readonly ContentResource[],
    container: Container,
    { reveal }: Pick<PendingMove, 'reveal'> = {},
  ): boolean {
    if (navigation.blocked) return false
    const chain = above(navigation, container)
    const routed = items.map((item) => ({
      item,
      route: moveRoute(navigation, item, container, chain),
    }))
    const refused = routed.map(({ route }) => route).find(isRefused)
    if (refused) {
      navigation.error = texts.value.move.refused[refused]
      return false
    }
    const going = routed.filter(({ route }) => route !== 'here')
    if (going.length === 0) return false
    const crossing = (['transfer', 'share'] as const).find((way) =>
      going.some(({ route }) => route === way),
    )
    const asked = { navigation, items: going.map(({ item }) => item), container, reveal }
    if (crossing) pending.value = { ...asked, crossing }
    else run(asked)
    return true
  }

  function run({ navigation, items, container, reveal }: Omit<PendingMove, 'crossing'>): void {
    reveal?.()
    const chain = above(navigation, container)
    const going: { [Route in MoveRoute]?: ContentResource[] } = {}
    for (const { id } of items) {
      // Much may have changed while the person was asked.
      const item = navigation.resource(id)
      if (item) (going[moveRoute(navigation, item, container, chain)] ??= []).push(item)
    }
    void navigation.moveResources(going.move ?? [], container.id)
    void navigation.moveResources(going.share ?? [], container.id, { share: true })
    for (const item of going.transfer ?? []) void transfer(navigation, item, container)
  }

  /** The original goes only once all of it, as it is by then, was saved in the other store. */
  async function transfer(
    navigation: ContentNavigation,
    item: ContentResource,
    container: Container,
  ): Promise<void> {
    const { work, navigation: sentences } = texts.value
    if (!(await loadContents(navigation, [item], work.contentUnavailable))) return
    const whole = [item, ...navigation.descendants(item.id)]
    const isSaved = await navigation.saveDocuments([item])
    if (!isSaved || whole.some(({ id }) => navigation.drafts.has(id))) {
      navigation.error = sentences.draftsBeforeMoving(item.kind === 'folder')
      return
    }
    const written = navigation.resource(item.id)
    const state = stateOf(navigation, item.id)
    if (!written || !(await pasteCopies(navigation, [written], container).run())) return
    const isStill = await navigation.saveDocuments([item])
    const original = navigation.resource(item.id)
    if (!original || original.kind === 'work') return
    if (isStill && stateOf(navigation, item.id) === state) await navigation.deleteResource(original)
    else navigation.error = sentences.changedWhileMoving(displayedName(navigation, original))
  }

  return {
    pending,
    move,
    confirm(): void {
      const agreed = pending.value
      pending.value = undefined
      if (agreed) run(agreed)
    },
    cancel: () => void (pending.value = undefined),
  }
})

/** Another text once an item or anything in it has changed: the copies of it lack that. */
function stateOf(navigation: ContentNavigation, id: string): string {
  const whole = [navigation.resource(id), ...navigation.descendants(id)]
  return whole
    .map((item) => `${item?.id} ${item?.revision}`)
    .toSorted()
    .join()
}
