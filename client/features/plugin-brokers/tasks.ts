/** Tasks and their settings for plugins. */
import { fieldsOf } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import {
  isTaskCommand,
  parseContentOperation,
  parseTaskQuery,
  validateTaskSettings,
} from '@zarvo/contracts/daemon'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { Assignee, PlanningContext } from '@zarvo/plugin-sdk/answers'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { watch } from 'vue'
import { newContentId, useTasksStore } from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import { anything, createBroker, takes, text } from './broker.ts'
import { activeWork, type BrokerContent, outcomeOf } from './content.ts'
import { offerAccess } from './people.ts'
import { plannedPage } from './planned-pages.ts'

/**
 * Shown when a task request names a Desk that can't be used; people, offerAccess and openWork use
 * the more general message below.
 */
const UNAVAILABLE = 'This Desk’s tasks are unavailable.'
const DESK_UNAVAILABLE = 'This Desk is unavailable.'

/** Where a plugin that plans finds itself. It stays small however many Desks there are. */
export function pluginTaskContext({ navigation, person }: BrokerContent): PlanningContext {
  const { home, work } = navigation
  // The person and the home are independent: without a person, accountId and owner are null while
  // storeId and inbox can still be set.
  const owner = person()
  return {
    storeId: home?.storeId ?? null,
    accountId: owner?.accountId ?? null,
    owner: owner ? { name: owner.name, ...(owner.picture && { picture: owner.picture }) } : null,
    work: work ? { id: work.id, title: work.title } : null,
    // Plugins find General by this name, whatever the language of the interface.
    inbox: home ? { id: home.inboxId, title: 'General' } : null,
  }
}

/** The settings that Desks without any of their own follow: the person's, and those of teamspaces. */
function defaultsOwners({ navigation: { home }, workspaces }: BrokerContent) {
  // Without a home there is no store for the personal defaults, so nobody owns any: defaults
  // answers an empty list and saveDefaults refuses every id.
  if (!home) return []
  const personal = {
    id: taskDefaultsId(),
    source: 'personal' as const,
    name: '',
    editable: true,
    storeId: home.storeId,
  }
  // Each teamspace keeps its defaults in its own store, under an id derived from the teamspace's
  // id. The teamspace key set here also tells saveDefaults that the owner is not the person.
  const shared = (workspaces?.teamspaces() ?? []).map(
    ({ id, policyId, storeId, name, isManager }) => ({
      id: taskDefaultsId(id),
      source: 'teamspace' as const,
      name,
      editable: isManager,
      storeId,
      teamspace: { id, policyId },
    }),
  )
  return [personal, ...shared]
}

/**
 * Queries go through plannedPage over the tasks store, and both kinds of change go through save.
 * Arguments arrive from plugins as unknown, so each method checks them itself before it acts.
 */
export function openPluginTasks(content: BrokerContent, { core, emit }: BrokerClient): Broker {
  const { navigation } = content
  const tasks = useTasksStore()
  const deskOf = (id: unknown) => activeWork(navigation, id, UNAVAILABLE)

  // Every check comes before the save, so one bad command refuses the whole batch. What passes
  // goes as a single operation to the store of the Desk that workId names.
  async function apply(workId: unknown, commands: unknown, revisions: unknown) {
    const owner = deskOf(workId)
    // The length test is needed because every() accepts an empty array.
    if (!Array.isArray(commands) || commands.length === 0 || !commands.every(isTaskCommand)) {
      throw new Error('Plugins change tasks with task commands only.')
    }
    // Defaults have their own path, which checks who may edit them and adds the teamspace. One
    // such command among others refuses the batch.
    if (commands.some(({ type }) => type === 'set-task-defaults')) {
      throw new Error('Save task defaults with saveDefaults.')
    }
    // Only moves name a second Desk. For a move to B, another command and a move to C, this gives
    // [B, C].
    const destinations = commands.flatMap((command) =>
      command.type === 'move-task' ? deskOf(fieldsOf(command)['workId']) : [],
    )
    // An operation carries a single storeId, so source and destinations must share it.
    if (destinations.some(({ homeStoreId }) => homeStoreId !== owner.homeStoreId)) {
      throw new Error('Tasks move between Desks of one store.')
    }
    // finally runs whether the save succeeds, is refused or throws, so the source and each
    // destination are invalidated every time. A Desk that is the target of two moves is simply
    // listed twice.
    const isSaved = await save({ storeId: owner.homeStoreId, commands, revisions }).finally(
      // A change that was refused showed for a moment too.
      () => tasks.invalidate([owner, ...destinations].map(({ id }) => id)),
    )
    return outcomeOf(navigation, isSaved, 'The task change needs attention.')
  }

  // The fields come in as unknown, and parsing is what gives them their types, including the
  // revisions that apply passes on unchecked. The new operationId completes the operation for the
  // parser; only commands, revisions and storeId go on to navigation.
  async function save(
    change: Record<Exclude<keyof ContentOperation, 'operationId'>, unknown>,
  ): Promise<boolean> {
    const operation = parseContentOperation({ operationId: newContentId(), ...change })
    const { commands, revisions, storeId } = operation
    return navigation.apply(commands, revisions, { storeId, exact: true })
  }

  // The reads run side by side, and the answers keep the order of the owners: personal first, then
  // teamspaces.
  async function defaults() {
    const owners = defaultsOwners(content)
    return Promise.all(
      owners.map(async ({ storeId, id, source, name, editable }) => {
        const reference = { storeId, resourceId: id }
        // A failed read becomes undefined so that it can't reject the answers for the other
        // owners.
        const saved = await navigation.bridge
          .request({ method: 'read', reference })
          .catch(() => undefined)
        // A failed read and a resource of another kind end alike: revision null with the default
        // settings for that id.
        const isKept = saved?.kind === 'task-settings'
        return {
          id,
          source,
          name,
          editable,
          revision: isKept ? saved.revision : null,
          settings: isKept ? saved.settings : defaultTaskSettings(id),
        }
      }),
    )
  }

  // The owner is looked up afresh, not taken from an earlier answer of defaults. A teamspace that
  // has gone or a manager role lost since then refuses the save.
  async function saveDefaults(id: unknown, settings: unknown, revision: unknown) {
    const owner = defaultsOwners(content).find((candidate) => candidate.id === id)
    if (!owner) throw new Error('These task defaults are unavailable.')
    if (!owner.editable) {
      throw new Error('Only the teamspace’s Managers change its task defaults.')
    }
    // null is what defaults answers when it found no kept settings, so it is accepted here as the
    // matching revision. Otherwise it must be a whole number from 0.
    if (revision !== null && !isWhole(revision, 0)) {
      throw new Error('Choose the revision these defaults were read at.')
    }
    // The personal owner has no teamspace key, so its command carries none.
    const command = {
      type: 'set-task-defaults',
      id: owner.id,
      ...('teamspace' in owner && { teamspace: owner.teamspace }),
      settings: validateTaskSettings(settings),
    }
    // The revision is keyed by the same id as the command. Settings read at revision 4 are sent
    // with { [owner.id]: 4 }.
    const isSaved = await save({
      storeId: owner.storeId,
      commands: [command],
      revisions: { [owner.id]: revision },
    })
    // Defaults apply to Desks without settings of their own, and this method doesn't know which
    // those are, so everything is invalidated. Unlike in apply, this happens only after a
    // successful save.
    if (isSaved) tasks.invalidateAll()
    return outcomeOf(navigation, isSaved, 'The task defaults need attention.')
  }

  /** Who a Desk's tasks can be given to: the person first, then whoever can see the Desk. */
  async function people(workId: unknown): Promise<Assignee[]> {
    // An unknown Desk throws here, before anyone is looked up.
    const { id, homeStoreId } = deskNamed(workId)
    const { workspaces, person } = content
    const own = person()
    // Faces only add pictures, so their failure is swallowed; a failure of mentionable rejects the
    // whole answer. Without workspaces, others is empty and only the person can be offered.
    const [others, faces] = await Promise.all([
      workspaces?.mentionable(id) ?? [],
      workspaces?.faces(homeStoreId).catch(() => undefined),
    ])
    // Without an accountId there is nothing to assign to, so the person is left out.
    const self: Assignee[] = own?.accountId
      ? [
          {
            accountId: own.accountId,
            name: own.name.trim(),
            ...(own.picture && { image: own.picture }),
            reaches: true,
            you: true,
          },
        ]
      : []
    // The sort is stable and only moves those who reach the Desk ahead of the rest. If A doesn't
    // reach it but B and C do, the order is B, C, A.
    return [
      ...self,
      ...others
        .toSorted((one, other) => Number(other.reaches) - Number(one.reaches))
        .map(({ accountId, name, email = '', reaches }) => {
          // A missing face leaves the image key out. A name of only spaces trims to nothing and
          // gives way to the email, or to an empty string without one.
          const image = faces?.get(accountId)?.image
          return { accountId, name: name.trim() || email, ...(image && { image }), reaches }
        }),
    ]
  }

  // Strict comparison against the active Desks means that a value of the wrong type simply finds
  // nothing and throws.
  function deskNamed(workId: unknown) {
    const work = navigation.activeWorks.find(({ id }) => id === workId)
    if (!work) throw new Error(DESK_UNAVAILABLE)
    return work
  }

  // The context watcher compares JSON text, so a rebuilt but equal context emits nothing. Seeing
  // the page again invalidates all tasks, and what the store then reports through onChange reaches
  // the plugin as 'changed'.
  return createBroker<'tasks'>({
    unsupported: 'Unsupported task request.',
    methods: {
      context: () => () => pluginTaskContext(content),
      query: takes([anything], (query) =>
        plannedPage(
          {
            store: tasks,
            parse: parseTaskQuery,
            choose: 'Choose a task query.',
            unavailable: UNAVAILABLE,
            tooLarge: 'A task is too large to return. Query it with fewer details.',
          },
          navigation,
          query,
          core,
        ),
      ),
      apply: takes([anything, anything, anything], apply),
      defaults: takes([], defaults),
      saveDefaults: takes([anything, anything, anything], saveDefaults),
      people: takes([anything], people),
      offerAccess: takes([anything, text(64)], (workId, accountId) =>
        offerAccess(content, deskNamed(workId).id, accountId),
      ),
      openWork: takes([anything], async (workId) => {
        await content.chooseWork(activeWork(navigation, workId, DESK_UNAVAILABLE))
      }),
    },
    endings: [
      tasks.onChange(() => emit({ type: 'changed' })),
      watch(
        () => JSON.stringify(pluginTaskContext(content)),
        () => emit({ type: 'context' }),
      ),
      onPageSeen(tasks.invalidateAll),
    ],
  })
}
