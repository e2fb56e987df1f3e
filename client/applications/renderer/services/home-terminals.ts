/** The terminals that Home lists: this computer's as they are saved, and those of the other servers. */
import { type EnvironmentNavigation, executionListing } from '@zarvo/features/environments'
import { type HomeTerminals, type RecentTerminal, recentTerminals } from '@zarvo/features/terminals'
import type { NewSession } from './new-session.ts'
import type { Terminals } from './terminals.ts'

export function createHomeTerminals(
  environments: EnvironmentNavigation,
  terminals: Terminals,
  newSession: NewSession,
): HomeTerminals {
  const listing = executionListing(environments)

  async function saved(): Promise<RecentTerminal[]> {
    const { resources, local } = await environments.readEnvironment()
    return resources.flatMap((resource) => {
      // Both ids have to match, as another endpoint of the same environment does not count as this
      // computer.
      const isHere =
        resource.environmentId === local.environmentId && resource.endpointId === local.endpointId
      // Terminals that belong to an agent are left out as well.
      if (resource.kind !== 'terminal' || resource.agent || !isHere) return []
      const { id, title, directory, createdAt } = resource
      /** As it is when it shows: this device may connect, and the language change, after the reading. */
      const server = {
        get name() {
          return listing.tag(resource).label
        },
        get state() {
          // Home is shown 'unavailable' for as long as the device is connecting; other states pass
          // as they are.
          const { state } = listing.tag(resource)
          return state === 'connecting' ? 'unavailable' : state
        },
      }
      return [{ id, title, directory, ...(createdAt && { createdAt }), server }]
    })
  }

  return {
    list: () => recentTerminals(terminals.servers, saved),
    // Joins the state and the number of the snapshot, so the text differs as soon as either does:
    // a step from 7 to 8 is enough.
    revision: () =>
      `${environments.environmentStatus.state} ${environments.environmentSnapshot?.revision}`,
    open: ({ id }) => terminals.openTerminal(id),
    async rename({ id, title }, name) {
      await terminals.rename(id, name)
      // Reads the terminals again to answer with the title as it was saved, which may differ from
      // the name typed. If the terminal is gone by then, its earlier title is the answer.
      return (await saved()).find((terminal) => terminal.id === id)?.title ?? title
    },
    create: () => newSession.ask({ kind: 'terminal' }),
  }
}
