/** The content requests of a device, over all the stores that it holds. */

import type { ContentAnswers } from '@zarvo/content-domain/answers'
import type { ContentHome, ShortcutResolution } from '@zarvo/content-domain/resources'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type {
  ContentMethod,
  ContentParameters,
  ContentRequest,
} from '@zarvo/contracts/daemon/content/request'
import { calendarAcross, heldStore, tasksAcross, withTasksElsewhere } from './across.ts'
import { relationsAcross } from './relations-across.ts'
import { homeOf, inboxIdOf } from './store/file.ts'
import type { HeldStores, Store, StoreMethod, Viewer } from './surface.ts'

/** The methods that look at more than one store, or at none in particular. */
type DeviceAnswers<Method extends ContentMethod> = {
  [Name in Method]: (
    stores: HeldStores,
    parameters: ContentParameters[Name],
    viewer: Viewer,
  ) => ContentAnswers[Name]
}

const DEVICE_ANSWERS: DeviceAnswers<
  | 'home'
  | 'homes'
  | 'apply'
  | 'resolve'
  | 'relations'
  | 'calendar'
  | 'tasks-across'
  | 'calendar-across'
> = {
  home: (stores) => homeIn(stores, stores.personal()),

  homes: (stores) => stores.all().map((store) => homeIn(stores, store)),

  // An operation for a store that is not here still gets its check: a bad one hears what is wrong.
  apply: (stores, { operation }, viewer) =>
    (stores.get(operation.storeId) ?? stores.personal()).apply(operation, { viewer }),

  resolve(stores, { reference }, viewer) {
    const found = resolveIn(stores, reference, viewer)
    return found.resource?.kind === 'shortcut'
      ? resolveIn(stores, found.resource.target, viewer)
      : found
  },

  relations: (stores, { query }, viewer) => relationsAcross(stores, query, viewer),

  calendar(stores, { query }, viewer) {
    const store = heldStore(stores, query.storeId)
    const { items, ...page } = store.request({ method: 'calendar', query }, viewer)
    return { ...page, items: withTasksElsewhere(stores, items, viewer) }
  },

  'tasks-across': (stores, { queries }, viewer) => tasksAcross(stores, queries, viewer),

  'calendar-across': (stores, { queries }, viewer) => calendarAcross(stores, queries, viewer),
}

function homeIn(stores: HeldStores, store: Store): ContentHome {
  return homeOf(store.identity, inboxIdOf(stores.personal().identity.storeId))
}

function resolveIn(
  stores: HeldStores,
  reference: ContentReference,
  viewer: Viewer,
): ShortcutResolution {
  const store = stores.get(reference.storeId)
  return store?.request({ method: 'resolve', reference }, viewer) ?? { status: 'unavailable' }
}

type Answer = (
  stores: HeldStores,
  parameters: unknown,
  viewer: Viewer,
) => ContentAnswers[ContentMethod]

/** Each function is kept under the one method whose parameters it takes. */
const ANSWERS = new Map(Object.entries(DEVICE_ANSWERS) as [string, Answer][])

/**
 * Answers a checked content request. A refused `apply` is an answer; every other refusal is thrown
 * as a `ContentRefusal`.
 */
export function contentRequest<Method extends ContentMethod>(
  stores: HeldStores,
  request: ContentRequest<Method>,
  viewer: Viewer,
): ContentAnswers[Method] {
  const answer = ANSWERS.get(request.method)
  if (answer) return answer(stores, request, viewer) as ContentAnswers[Method]
  const inStore = request as { method: StoreMethod } & ContentParameters[StoreMethod]
  return heldStore(stores, storeIdOf(inStore)).request(inStore, viewer) as ContentAnswers[Method]
}

function storeIdOf(parameters: ContentParameters[StoreMethod]): string {
  if ('storeId' in parameters) return parameters.storeId
  if ('reference' in parameters) return parameters.reference.storeId
  const { query } = parameters
  return 'ref' in query ? query.ref.storeId : query.storeId
}
