/** Desks and bases, the agents that Desks can be, and the trash. */

import type { Queue } from '@zarvo/basics/queue'
import type { AgentProfile } from '@zarvo/contracts/daemon/content/desk-agent'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { isBase, storedTitle } from '@zarvo/contracts/daemon'
import type { ContentResource, WorkResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { localTimeZone } from '@zarvo/ui/properties'
import { type NavigationState, newContentId } from '../state.ts'
import type { ContentDrafts, ContentReading, ContentWriting, DeskChanges } from '../surface.ts'

/**
 * Each change to a Desk goes out through `apply` as content commands, except the purge, which is a
 * bridge request of its own run inside `enqueue`. `hasDrafts` guards deleting, while `chooseWork`
 * and `select` open what was just made.
 */
export interface DeskParts {
  enqueue: Queue['run']
  apply: ContentWriting['apply']
  hasDrafts: ContentDrafts['hasDrafts']
  select: ContentReading['select']
  chooseWork: ContentReading['chooseWork']
}

export function createDeskChanges(state: NavigationState, parts: DeskParts): DeskChanges {
  const { store, bridge, messages, error, notice } = state
  const { enqueue, apply, hasDrafts, select, chooseWork } = parts

  /** Sends a command about a Desk as the person saw it. */
  const change = (
    { id, revision, homeStoreId: storeId }: ContentResource,
    type: 'archive-work' | 'delete-work' | 'restore-work',
  ) => apply([{ type, id }], { [id]: revision }, { storeId })

  /** Every profile is written in this device's time zone; fields given as undefined go. */
  const setAgent = (id: string, profile: AgentProfile) =>
    apply([{ type: 'set-work-agent', id, agent: { ...profile, timeZone: localTimeZone() } }])

  // Only a live Desk of the home store qualifies: not the inbox, not a base, and neither archived
  // nor deleted. While no home is known, the first comparison fails and the answer is no.
  function canBecomeAgent(target: WorkResource): boolean {
    const { id, homeStoreId, archivedAt, deletedAt } = target
    const isLive = archivedAt === undefined && deletedAt === undefined
    return homeStoreId === store.home?.storeId && !store.isInbox(id) && !isBase(target) && isLive
  }

  /** The agent as it is by now, so that changes made one after another add up. */
  function agentOf({ id, agent }: WorkResource): AgentProfile | undefined {
    // The store's copy wins even when it has no agent, so a Desk that has stopped being one counts
    // as stopped although `target` still carries a profile. `target` is asked only when the store
    // has no such work.
    const present = store.resource(id)
    return present?.kind === 'work' ? present.agent : agent
  }

  async function updateAgent(
    target: WorkResource,
    fields: Partial<AgentProfile>,
  ): Promise<boolean> {
    const agent = agentOf(target)
    // The command carries a whole profile, so the fields are laid over the present one instead of
    // being sent alone. A Desk without a profile gives false and sends nothing.
    return agent !== undefined && setAgent(target.id, { ...agent, ...fields })
  }

  async function loadTrash(): Promise<void> {
    const { home } = store
    if (!home) return
    try {
      // One store that fails makes the whole reading fail: the trash then stays as it was and the
      // error is shown.
      const trashed = await Promise.all(
        [...store.storeIds].map((storeId) => bridge.request({ method: 'trash', storeId })),
      )
      // The home may have been replaced while the requests ran; answers that belong to the former
      // one are dropped.
      if (store.home === home) store.trashedWorks = trashed.flat()
    } catch (failure) {
      error.value = errorMessage(failure)
    }
  }

  /** What changes the trash shows in it once it is saved. */
  async function reloadTrash(saving: Promise<boolean>): Promise<boolean> {
    // The caller has already started the saving. Its result is what comes back, whatever happens
    // to the reading after it, because `loadTrash` turns its own failures into `error`.
    const isSaved = await saving
    if (isSaved) await loadTrash()
    return isSaved
  }

  return {
    async createWork(
      title,
      { id = newContentId(), titleMentions, overview, files = [] } = {},
      place,
    ) {
      // The Desk comes first because the commands after it name its id. With an overview and two
      // files, four commands go out in one `apply`; an empty overview adds none.
      const commands: ContentCommand[] = [
        {
          type: 'create-work',
          id,
          ...storedTitle(title, titleMentions),
          ...(place && { teamspace: place.teamspace }),
        },
        ...(overview ? [{ type: 'set-overview', id, overview } as const] : []),
        ...files.map(
          (file) => ({ type: 'create-file', id: newContentId(), parentId: id, ...file }) as const,
        ),
      ]
      const storeId = place?.storeId ?? store.home?.storeId
      const isSaved = await apply(commands, undefined, { storeId })
      // Looked up only after `apply` has answered. A Desk that was saved but is not in the store
      // yet is not opened, and the result still says that it was saved.
      const made = store.works.find((work) => work.id === id)
      if (isSaved && made) {
        await chooseWork(made)
        await select(made)
      }
      return isSaved
    },

    createAgent(title, { soul, server, color, shape, finish }) {
      const id = newContentId()
      const agent = { server, color, shape, finish, timeZone: localTimeZone() }
      // The soul is stored as the Desk's overview, and the profile comes last, since it needs the
      // Desk made by the first command.
      const saving = apply(
        [
          { type: 'create-work', id, ...storedTitle(title) },
          ...(soul ? [{ type: 'set-overview', id, overview: soul } as const] : []),
          { type: 'set-work-agent', id, agent },
        ],
        undefined,
        { storeId: store.home?.storeId },
      )
      // Nothing is awaited here, so the Desk is chosen only if `apply` has already put it into the
      // store by the time it returns. The caller gets the id at once and learns from `saving` how
      // it ended.
      const made = store.works.find((work) => work.id === id)
      if (made) void chooseWork(made)
      return { id, saving }
    },

    canBecomeAgent,

    // A Desk that already has a profile is left alone, so this never overwrites one; changes to it
    // go through `updateAgent`.
    makeAgent: async (target, server, { color, shape, finish }) =>
      !agentOf(target) &&
      canBecomeAgent(target) &&
      setAgent(target.id, { server, color, shape, finish }),

    updateAgent,

    async setAgentLook(target, { color, shape, finish }) {
      const agent = agentOf(target)
      // A missing finish counts as 'soft' on both sides, so going from none to 'soft' is no
      // change. An unchanged look sends no command and answers false.
      const isSame =
        agent?.color === color &&
        agent?.shape === shape &&
        (agent?.finish ?? 'soft') === (finish ?? 'soft')
      return !isSame && updateAgent(target, { color, shape, finish })
    },

    stopAgent: async (target) =>
      agentOf(target) !== undefined &&
      apply([{ type: 'set-work-agent', id: target.id, agent: null }]),

    archiveWork: (target) => change(target, 'archive-work'),

    async deleteWork(target) {
      // Unsaved text blocks the deletion before any command is sent; the message differs for a
      // base and a Desk.
      if (!hasDrafts(target)) return reloadTrash(change(target, 'delete-work'))
      const { baseDrafts, workDrafts } = messages().navigation
      error.value = isBase(target) ? baseDrafts : workDrafts
      return false
    },

    restoreWork: (target) => reloadTrash(change(target, 'restore-work')),

    purgeWork: ({ id: workId, homeStoreId: storeId }) =>
      enqueue(async () => {
        await state.started()
        // Asked only after `started()` has settled. Without a home by then, nothing is erased.
        if (!store.home) return false
        const isErased = await state.act(async () => {
          try {
            await bridge.request({ method: 'purge', storeId, workId })
            // Takes the work off the list at once, so that it is gone even if the reading below
            // fails.
            store.trashedWorks = store.trashedWorks.filter(({ id }) => id !== workId)
            notice.value = messages().navigation.purged
            return true
          } catch (failure) {
            error.value = errorMessage(failure)
            return false
          }
        })
        // Read again after a failure too, so that the list shows what the stores hold now.
        await loadTrash()
        return isErased
      }),

    loadTrash,
  }
}
