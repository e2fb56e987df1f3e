/** Brokers for tests, which ask them as plugins do. */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { onTestFinished, vi } from 'vitest'
import {
  type ContentNavigation,
  createWorkContentServices,
  followComments,
  followQueries,
  followRelations,
} from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import type { BrokerContent } from './content.ts'

export const TASKS_WINDOW = { from: '2027-01-01T00:00:00Z', to: '2027-02-01T00:00:00Z' }

/** Plain JSON, whose shape is what the tests are about. */
// oxlint-disable-next-line typescript/no-explicit-any
export type Reply = any

/** What plugins can reach in a window. */
export async function openBrokers(navigation: ContentNavigation) {
  onTestFinished(followQueries(navigation))
  onTestFinished(followRelations(navigation))
  onTestFinished(followComments(navigation))
  await navigation.initialize()
  const content: BrokerContent = {
    navigation,
    work: createWorkContentServices(navigation),
    person: () => ({ accountId: 'account', name: 'Ana' }),
    chooseWork: vi.fn(),
    activeView: () => undefined,
    nudgeCalendarSync: vi.fn(),
  }

  /** One run of a plugin, which asks as its worker would. */
  function run(
    open: (content: BrokerContent, client: BrokerClient) => Broker,
    { core = false, permissions = [] as string[], contributes = {} } = {},
  ) {
    const events: unknown[] = []
    const manifest = manifestOf({ permissions }, contributes) as unknown as PluginManifest
    const emit = (event: unknown) => void events.push(event)
    const broker = open(content, { manifest, core, emit })
    onTestFinished(() => void broker.dispose())
    return {
      events,
      dispose: broker.dispose,
      // Answers are worth no more than what a plugin gets to see of them.
      async ask(method: string, ...args: unknown[]): Promise<Reply> {
        return JSON.parse(JSON.stringify((await broker.request(`x.${method}`, args)) ?? null))
      },
    }
  }
  return { navigation, content, run }
}
