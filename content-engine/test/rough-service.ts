/** For random walks of windows: a service that nothing can be taken for granted of. */
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { contentServiceInMemory } from '../testing.ts'
import type { chanceFrom } from './chance.ts'

type Chance = ReturnType<typeof chanceFrom>

/** Whoever is told of what was saved. */
export interface RoughListener {
  hear(event: Omit<ContentAnnouncement, 'type'>): unknown
}

const after = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

/** It announces late, and requests get lost, doubled or answered late. */
export function roughService<Window extends RoughListener>(chance: Chance) {
  const oneIn = (times: number) => chance.below(times) === 0
  const windows = new Set<Window>()
  let isRough = true
  let announced = 0
  /** Announcements keep their order. */
  let telling: Promise<unknown> = Promise.resolve()
  const service = contentServiceInMemory({
    storeId: chance.newId(),
    services: {
      committed({ storeId, sequence }) {
        const event = { storeId, workIds: [], after: announced, cursor: sequence }
        announced = sequence
        telling = telling.then(() => after(chance.below(isRough ? 50 : 2)))
        for (const window of windows) void telling.then(() => window.hear(event))
      },
    },
  })

  return {
    windows,
    store: service.store,
    async request(request: ContentRequest): Promise<unknown> {
      if (!isRough) return service.bridge.request(request)
      await after(chance.below(5))
      if (oneIn(25)) throw new Error('The request was lost.')
      if (request.method === 'apply' && oneIn(10)) await service.bridge.request(request)
      const answer = await service.bridge.request(request)
      await after(chance.below(oneIn(20) ? 1000 : 5))
      if (oneIn(25)) throw new Error('The answer was lost.')
      return answer
    },
    restart(): void {
      const start = service.stop('The service is starting again.')
      void after(chance.below(3000)).then(start)
    },
    /** From now on everything arrives. */
    calm(): void {
      isRough = false
    },
  }
}

/** Works for a window until it is closed; what it still waits for then never comes. */
export function whileOpen<Given extends unknown[], Value>(
  isOpen: () => boolean,
  action: (...given: Given) => Promise<Value>,
) {
  const never = new Promise<never>(() => {})
  return async (...given: Given): Promise<Value> => {
    if (!isOpen()) return never
    const value = action(...given)
    await value.catch(() => undefined)
    return isOpen() ? value : never
  }
}
