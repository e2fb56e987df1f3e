/**
 * What an operation's commands are expected to do to the window's lists. The content engine does
 * the very same once the operation is saved; a test applies every command to both and compares.
 */

import type {
  ContentCommand,
  ContentCommandOf,
  ContentCommandType,
  ContentOperation,
} from '@zarvo/contracts/daemon/content/operation'
import {
  contentDocument,
  isBase,
  previewTitle,
  retitle,
  storedTitle,
  webLinkTitle,
} from '@zarvo/contracts/daemon'
import type { MentioningTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import { derivedId } from '@zarvo/content-domain/derived-id'
import type {
  ContentHome,
  ContentResource,
  ContentResourceOf,
  WorkResource,
} from '@zarvo/content-domain/resources'
import type { ContentFields, ListChange, ListedContent } from '../../store/index.ts'
import { descendantsIn, leavesDesk } from './touching.ts'

/**
 * What a prediction reads besides the commands themselves. Nothing here is changed; the outcome is
 * returned as a list of changes.
 */
export interface PredictionContext {
  /** What the window shows before the operation. */
  shown: ListedContent
  home: ContentHome
  /**
   * Deleted items, which restore-work needs because the shown lists no longer have them.
   */
  trashed: readonly ContentResource[]
}

/**
 * Ties each entry to the command of its own type, so that it can read that command's fields
 * without a check.
 */
type Foresee<Type extends ContentCommandType> = (
  step: Prediction,
  command: ContentCommandOf<Type>,
) => void

/** One operation's prediction in the making. */
class Prediction {
  readonly changes: ListChange[] = []
  /** The moment of the whole operation. */
  readonly now = new Date().toISOString()
  /** The items that the operation made or changed so far, as its later commands find them. */
  readonly #items = new Map<string, ContentResource>()
  /**
   * Ids made by this operation, which lets set-overview tell a new Desk from one that may be open
   * in an editor.
   */
  readonly #made = new Set<string>()

  constructor(
    readonly operation: Pick<ContentOperation, 'operationId' | 'storeId'>,
    readonly context: PredictionContext,
  ) {}

  /**
   * The operation's own version comes first, so a folder can be made in a Desk that an earlier
   * command of the same operation created.
   */
  find(id: string): ContentResource | undefined {
    return this.#items.get(id) ?? this.context.shown.resource(id)
  }

  makes(id: string): boolean {
    return this.#made.has(id)
  }

  create(resource: ContentResource): void {
    this.#items.set(resource.id, resource)
    this.#made.add(resource.id)
    this.changes.push({ type: 'create', resource })
  }

  /**
   * A field given as undefined overwrites the former value, and that is how callers clear one. The
   * change is listed even when the item is not known here.
   */
  patch(id: string, fields: ContentFields): void {
    const item = this.find(id)
    if (item) this.#items.set(id, { ...item, ...fields } as ContentResource)
    this.changes.push({ type: 'patch', id, fields })
  }

  remove(id: string): void {
    this.changes.push({ type: 'remove', id })
  }

  /** What every item made in a container has; nothing when the container is not known. */
  child({ id, parentId, title, titleMentions }: Placed) {
    const parent = this.find(parentId)
    if (!parent) return undefined
    return {
      ...this.#saved(id),
      workId: parent.workId,
      parentId,
      policyId: parent.policyId,
      policySource: 'parent' as const,
      ...storedTitle(title, titleMentions),
    }
  }

  /**
   * Revision 0 marks an item as only foreseen. The writing code replaces it with the listed
   * revision or null before an operation is sent.
   */
  #saved(id: string) {
    const { storeId: homeStoreId } = this.operation
    return { id, homeStoreId, revision: 0, createdAt: this.now, updatedAt: this.now }
  }

  /**
   * The policy comes from the teamspace if one is given, or else from the home when the operation
   * is for the home's store. With neither there is no policy to show, so nothing is foreseen and
   * the Desk appears once it is saved.
   */
  work(command: ContentCommandOf<'create-work'>): WorkResource | undefined {
    const { id, title, titleMentions, teamspace, container } = command
    const { home } = this.context
    const isPersonal = this.operation.storeId === home.storeId
    const policyId = teamspace?.policyId ?? (isPersonal ? home.policy.id : undefined)
    if (policyId === undefined) return undefined
    return {
      ...this.#saved(id),
      kind: 'work',
      workId: id,
      parentId: null,
      policyId,
      policySource: 'own',
      ...storedTitle(title, titleMentions),
      overview: contentDocument(),
      ...(teamspace && { teamspaceId: teamspace.id }),
      ...(container && { container }),
    }
  }
}

interface Placed extends MentioningTitle {
  id: string
  parentId: string
}

/** Commands that are not here show once they are saved; editors show their own state meanwhile. */
const FORESEEN: { [Type in ContentCommandType]?: Foresee<Type> } = {
  'create-work'(step, command) {
    const work = step.work(command)
    if (work) step.create(work)
  },

  // An existing Desk's Overview shows from its editor's draft.
  'set-overview'(step, { id, overview }) {
    if (step.makes(id)) step.patch(id, { overview })
  },

  'create-folder'(step, command) {
    const base = step.child(command)
    if (base) step.create({ ...base, kind: 'folder' })
  },

  'create-page'(step, command) {
    const base = step.child(command)
    // From here policyId falls back to the container's. The page counts as having its own policy
    // only when the command names a different one; naming the container's policy still gives
    // "parent".
    if (!base) return
    const { document, ruzavures, fields, event, policyId = base.policyId } = command
    step.create({
      ...base,
      kind: 'page',
      policyId,
      policySource: policyId === base.policyId ? 'parent' : 'own',
      document,
      ...(ruzavures && { ruzavures }),
      ...(fields && { fields }),
      ...(event && { event }),
    })
  },

  'create-file'(step, command) {
    const base = step.child(command)
    if (!base) return
    const { mediaType, base64 } = command.upload
    // Four characters of base64 stand for three bytes, less the padding. "Text" is encoded in 8
    // characters that end in two "=", so 8 * 3 / 4 - 2 = 4 bytes. The pattern also matches an
    // empty end, which gives 0.
    const padding = /={0,2}$/.exec(base64)?.[0].length ?? 0
    // The version's id is derived from the operation and the command instead of drawn at random,
    // because the test compares it with the id that the store saves.
    step.create({
      ...base,
      kind: 'file',
      currentVersion: {
        id: derivedId(step.operation.operationId, 'version', command.id, '1'),
        number: 1,
        mediaType,
        size: (base64.length * 3) / 4 - padding,
        createdAt: step.now,
      },
    })
  },

  'create-canvas'(step, command) {
    const base = step.child(command)
    const { preset } = command
    if (base)
      step.create({ ...base, kind: 'canvas', preset, graph: { cards: [], connections: [] } })
  },

  'create-work-view'(step, command) {
    const base = step.child(command)
    const { source, view } = command
    if (base) {
      step.create({ ...base, kind: 'work-view', source, ...view } as ContentResourceOf<'work-view'>)
    }
  },

  'set-work-view'(step, { id, view: { layout, tasks, sort } }) {
    // All three are patched even when tasks is missing, so a former task filter does not outlive
    // the change.
    step.patch(id, { layout, tasks, sort })
  },

  'create-web-link'(step, command) {
    const base = step.child(command)
    const { url, named, preview } = command
    if (!base) return
    step.create({
      ...base,
      kind: 'web-link',
      url,
      ...(named && { named }),
      ...(preview && { preview }),
    })
  },

  'set-web-link'(step, { id, url }) {
    const link = step.find(id)
    if (link?.kind !== 'web-link') return
    // A name that somebody chose stays. Otherwise the title follows the new address, and mentions
    // in the old title go with it.
    const title = link.named ? {} : { title: webLinkTitle(url), titleMentions: undefined }
    step.patch(id, { url, preview: undefined, ...title })
  },

  'set-web-link-preview'(step, { id, preview }) {
    const link = step.find(id)
    // A preview read from an earlier address may come after the link was sent elsewhere. Since
    // find returns the link as the previous command left it, this holds within one operation too.
    if (link?.kind !== 'web-link' || link.url !== preview.url) return
    const title = previewTitle(link, preview)
    step.patch(id, { preview, ...(title !== undefined && { title, titleMentions: undefined }) })
  },

  'set-work-agent'(step, { id, agent }) {
    // The command says null for no agent, while the lists simply lack the field.
    step.patch(id, { agent: agent ?? undefined })
  },

  'set-icon'(step, { id, icon }) {
    step.patch(id, { icon: icon ?? undefined })
  },

  'create-shortcut'(step, { id, parentId, target, place }) {
    const base = step.child({ id, parentId, title: '' })
    if (!base) return
    // A shortcut to a shortcut takes over the target of the first one, so it leads straight to the
    // item. A target that is not known here is kept as given.
    const original = step.find(target.resourceId)
    step.create({
      ...base,
      kind: 'shortcut',
      target: original?.kind === 'shortcut' ? original.target : target,
      ...(place && { place }),
    })
  },

  rename(step, { id, title, titleMentions }) {
    const item = step.find(id)
    // A copy, because retitle changes the object it is handed and the item on show must stay as it
    // is.
    const renamed: MentioningTitle = {
      title: item?.title ?? '',
      titleMentions: item?.titleMentions,
    }
    // Line breaks become a space before the mentions are applied. "Hello\nAna" turns into "Hello
    // Ana", where a mention that starts at 6 still meets its label.
    retitle(renamed, title.replace(/[\r\n]+/g, ' '), titleMentions)
    step.patch(id, {
      title: renamed.title,
      titleMentions: renamed.titleMentions,
      ...(item?.kind === 'web-link' && { named: true }),
    })
  },

  move(step, { id, destination, share, keepPolicy }) {
    const { shown } = step.context
    const item = step.find(id)
    const container = step.find(destination.resourceId)
    // A move to another store, or one whose item or container is not known here, is not foreseen.
    if (!item || !container || destination.storeId !== step.operation.storeId) return
    const { workId, policyId } = container
    const changesAudience = item.policyId !== policyId
    // The destination's policy is taken only if the command shares the item and the two policies
    // differ. With keepPolicy instead, the item keeps its policy and is marked as having its own.
    const isTaken = share && changesAudience
    // Only a page that goes from a base to a place outside one loses its ruzavures and fields. A
    // move from one base to another keeps them.
    const leavesBase = item.kind === 'page' && isInBase(step, item) && !isInBase(step, container)
    step.patch(id, {
      parentId: container.id,
      workId,
      ...(isTaken && { policyId, policySource: 'parent' }),
      ...(keepPolicy && changesAudience && { policySource: 'own' }),
      ...(leavesBase && { ruzavures: undefined, fields: undefined }),
    })
    // Items below carry the Desk's id and a policy id. If neither changes, as in a move between
    // folders of one Desk, they need no patch.
    if (!isTaken && !leavesDesk(shown, id, container.id)) return
    // Collects the items that take the new policy. One below joins if it inherits and its parent
    // has joined, so descendantsIn has to yield parents before their children. When a shared
    // folder moves, a plain note in it joins, while a restricted one keeps its policy and so does
    // everything under it.
    const taking = new Set<string | null>(isTaken ? [id] : [])
    for (const below of descendantsIn(shown, id)) {
      const takes = below.policySource === 'parent' && taking.has(below.parentId)
      if (takes) taking.add(below.id)
      step.patch(below.id, { workId, ...(takes && { policyId }) })
    }
  },

  delete(step, { id }) {
    // Each item below gets a removal of its own, before that of the item that holds it.
    for (const below of descendantsIn(step.context.shown, id)) step.remove(below.id)
    step.remove(id)
  },

  'archive-work'(step, { id }) {
    step.patch(id, { archivedAt: step.now })
  },

  'restore-work'(step, { id }) {
    // One command serves two cases: what is in the trash is listed again, and anything else only
    // loses its archive date.
    const trashed = step.context.trashed.find((item) => item.id === id)
    if (!trashed) {
      step.patch(id, { archivedAt: undefined })
      return
    }
    // The rest is a new object, so deleting archivedAt from it leaves the entry in the trash list
    // untouched. A Desk that was archived and then deleted comes back active.
    const { deletedAt: _deletedAt, ...restored } = trashed
    if (restored.kind === 'work') delete restored.archivedAt
    step.create(restored as ContentResource)
  },

  'delete-work'(step, { id }) {
    step.remove(id)
  },
}

/**
 * Looks at the Desk or base that the item belongs to, however deep it lies. If that is not known,
 * the answer is no.
 */
function isInBase(step: Prediction, { workId }: ContentResource): boolean {
  const work = step.find(workId)
  return work !== undefined && isBase(work)
}

/** Each function is kept under the type of the one command that it takes. */
const RUNS = new Map(
  Object.entries(FORESEEN) as [string, (step: Prediction, command: ContentCommand) => void][],
)

/**
 * Runs the commands in order on one Prediction, so each finds what those before it did. A command
 * without an entry adds no change and does not stop the others.
 */
export function predicted(
  { commands, ...operation }: Pick<ContentOperation, 'operationId' | 'storeId' | 'commands'>,
  context: PredictionContext,
): ListChange[] {
  const prediction = new Prediction(operation, context)
  for (const command of commands) RUNS.get(command.type)?.(prediction, command)
  return prediction.changes
}
