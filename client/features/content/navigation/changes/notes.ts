/** Notes, folders, files, canvas pages and views: making, naming, moving and deleting them. */

import { canonical } from '@zarvo/basics/json'
import { cutText } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import {
  contentDocument,
  defaultWorkView,
  ICON_KINDS,
  isBase,
  placeTitleMentions,
  SHORTCUT_TARGET_KINDS,
  storedTitle,
} from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { shortcutCommand } from '@zarvo/content-domain/copy-planning'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { contentTextMediaType, contentTextUpload, MAX_TITLE } from '../../uploads/index.ts'
import { type NavigationState, newContentId } from '../state.ts'
import type { ChildKind, ContentDrafts, ContentWriting, Made, NoteChanges } from '../surface.ts'
import { leavesDesk } from '../writing/touching.ts'
import type { Opening } from './opening.ts'

/** How many items go in one operation: each takes its turn, and thousands of them would hold up the rest. */
const MOST_TOGETHER = 100

export interface NoteParts {
  apply: ContentWriting['apply']
  descendants: ContentWriting['descendants']
  drafts: ContentDrafts['drafts']
  opening: Opening
}

/**
 * Whatever opens after it is made goes through `make`, and deleting and moving go through
 * `applyTogether`, which holds back items with unsaved text. Renaming, icons, view settings and
 * shortcuts send their single command themselves.
 */
export function createNoteChanges(
  state: NavigationState,
  { apply, descendants, drafts, opening }: NoteParts,
): Omit<NoteChanges, 'uploadChildren'> {
  const { store, messages, locale, error } = state

  /** Makes an item in a container and opens it at once. */
  function make(command: ContentCommand, { workId }: ContentResource, isNamed: boolean): Made {
    const { id } = command
    // `apply` is started first because `openNew` looks the id up in the store, and loads the
    // Desk's catalogue if it is not there. Neither is awaited, so the caller has the id at once.
    const saving = apply([command])
    void opening.openNew(id, workId, { isNamed })
    return { id, saving }
  }

  function createContent(
    kind: ChildKind,
    title: string,
    container: ContentResource | undefined = store.parent,
    isNamed = false,
  ): Made | undefined {
    // Without a container, given or currently open, nothing is made and no id is handed out.
    if (!container) return undefined
    const placed = { id: newContentId(), parentId: container.id, title }
    if (kind === 'folder') return make({ type: 'create-folder', ...placed }, container, isNamed)
    if (kind === 'page') {
      const document = contentDocument()
      return make({ type: 'create-page', ...placed, document }, container, isNamed)
    }
    // A file starts with empty text, and its media type is worked out from the title as it was
    // typed; only the stored title is trimmed.
    const upload = contentTextUpload('', contentTextMediaType(title), locale.value)
    const file = { ...placed, title: title.trim(), upload }
    return make({ type: 'create-file', ...file }, container, isNamed)
  }

  /** Whether unsaved text would be lost with an item, or with what lies below it. */
  function hasDrafts({ id }: ContentResource, isWhole: boolean): boolean {
    // With `isWhole` false only the item's own draft counts, and drafts below it are ignored.
    return drafts.has(id) || (isWhole && descendants(id).some((below) => drafts.has(below.id)))
  }

  /**
   * Does the same to several items, of any stores. Those with unsaved text stay as they are, and `refusal` words
   * why.
   */
  async function applyTogether(
    targets: readonly ContentResource[],
    refusal: (isFolder: boolean) => string,
    isWhole: (target: ContentResource) => boolean,
    commandFor: (target: ContentResource) => ContentCommand,
  ): Promise<boolean> {
    // Commands are grouped by the store that holds each item, so that no operation mixes stores.
    const byStore = new Map<string, ContentCommand[]>()
    let written: ContentResource | undefined
    for (const target of targets) {
      if (hasDrafts(target, isWhole(target))) {
        // Only the first item held back is remembered, and it decides whether the message speaks
        // of a folder. The others still go ahead.
        written ??= target
        continue
      }
      const commands = byStore.get(target.homeStoreId) ?? []
      byStore.set(target.homeStoreId, commands)
      commands.push(commandFor(target))
    }
    const saving: Promise<boolean>[] = []
    for (const commands of byStore.values()) {
      // `splice` takes the commands out of the list, which ends the loop: 250 of them go as 100,
      // 100 and 50. The batches are handed over without waiting for one another.
      while (commands.length > 0) saving.push(apply(commands.splice(0, MOST_TOGETHER)))
    }
    const areSaved = (await Promise.all(saving)).every(Boolean)
    // Set after all batches have settled. One item held back makes the answer false even when
    // everything else was saved.
    if (written) error.value = refusal(written.kind === 'folder')
    return areSaved && !written
  }

  // Deleting an item takes what lies below it along, so a draft anywhere beneath holds it back.
  const deleteResources: NoteChanges['deleteResources'] = (targets) =>
    applyTogether(
      targets,
      messages().navigation.draftsBeforeDeleting,
      () => true,
      ({ id }) => ({ type: 'delete', id }),
    )

  // Drafts below an item matter only when the move takes it out of its Desk; within the Desk only
  // its own draft holds it back.
  const moveResources: NoteChanges['moveResources'] = (targets, placeId, { share = false } = {}) =>
    applyTogether(
      targets,
      messages().navigation.draftsBeforeMoving,
      ({ id }) => leavesDesk(store, id, placeId),
      ({ id, homeStoreId: storeId }) => {
        // The destination names the item's own store, so `placeId` has to be a place in that
        // store.
        const destination = { storeId, resourceId: placeId }
        return { type: 'move', id, destination, ...(share && { share }) }
      },
    )

  return {
    startRename: opening.startRename,

    async renameResource(resource, value, mentions) {
      const { id, revision } = resource
      // Done before any early return or waiting, so that the name field closes even when the name
      // is not taken.
      if (store.renamingResource?.id === id) store.renamingResource = undefined
      // A run of line breaks becomes one space, so a pasted title of two lines stays on one.
      const typed = storedTitle(value.replace(/[\r\n]+/g, ' '), mentions)
      // `storedTitle` runs a second time because cutting at `MAX_TITLE` changes the text that the
      // mentions belong to.
      const { title, titleMentions = [] } = storedTitle(
        cutText(typed.title, MAX_TITLE),
        typed.titleMentions,
      )
      // A caller that passes no mentions leaves them out of the comparison, and only the title
      // decides. `canonical` compares by content, since the two lists are different objects.
      const hasSameMentions =
        !mentions ||
        canonical(titleMentions) ===
          canonical(placeTitleMentions(resource.title, resource.titleMentions))
      const isUnchanged = title === resource.title && hasSameMentions
      const isFixed = store.isInbox(id) || !store.isKnownStore(resource.homeStoreId)
      // An empty or unchanged name, a fixed item or a blocked state drops the typed name, and no
      // command goes out.
      if (title === '' || isUnchanged || isFixed || state.blocked.value) {
        store.cancelRename(id)
        return false
      }

      // Shows the new name while the saving is still under way.
      store.previewRename(id, title)
      // While the item is being written, what that saves is what the name goes over.
      const isSettled = revision > 0 && !state.isSaving(id)
      // Once the caller has passed mentions, the list goes along even when it is empty, so that
      // removed mentions are removed in the store too.
      const command = { type: 'rename', id, title, ...(mentions && { titleMentions }) } as const
      const isSaved = await apply([command], isSettled ? { [id]: revision } : undefined)
      // The person may be typing the next name already.
      const isTyping = store.renamingResource?.id === id || store.renameDrafts.get(id) !== title
      // Happens after a failure as well as a success; a newer name or an open field is left alone.
      if (!isTyping) store.cancelRename(id)
      return isSaved
    },

    async setIcon({ id, kind, ...seen }, icon) {
      // The store's copy is preferred, because the passed item may be older than the last icon
      // change.
      const item = store.resource(id) ?? seen
      const present = 'icon' in item ? item.icon : undefined
      // Kinds that take no icon and icons that are already set send nothing. Removing an icon
      // where there is none counts as unchanged too.
      if (!isOneOf(ICON_KINDS, kind) || canonical(present) === canonical(icon)) return false
      return apply([{ type: 'set-icon', id, icon }])
    },

    createChild: async (kind, title, container) =>
      createContent(kind, title, container)?.saving ?? false,

    // Answers with the id without waiting for the saving, and asks for the real name at once.
    createUntitled: (kind, container) =>
      createContent(kind, messages().navigation.untitled, container, true)?.id,

    async createCanvas(title, preset = 'blank', target = store.work) {
      if (!target) return false
      // The default title takes the next number after the canvases listed now: with two of them,
      // `canvasTitle(3)`. A title given by the caller is kept, and no name is asked for.
      const pages = store.catalogue(target.id).filter(({ kind }) => kind === 'canvas')
      const { canvasTitle } = messages().navigation
      const command = {
        type: 'create-canvas',
        id: newContentId(),
        parentId: target.id,
        title: title ?? canvasTitle(pages.length + 1),
        preset,
      } as const
      return make(command, target, title === undefined).saving
    },

    createWorkView(source, title, parent) {
      // Views can be placed only in a Desk or a folder; for any other parent nothing is made.
      if (parent.kind !== 'work' && parent.kind !== 'folder') return undefined
      const view = defaultWorkView(source)
      const placed = { id: newContentId(), parentId: parent.id, title }
      return make({ type: 'create-work-view', ...placed, source, view }, parent, true)
    },

    setWorkView: ({ id }, view) => apply([{ type: 'set-work-view', id, view }]),

    async createShortcut(target, container) {
      // A shortcut to a shortcut points at the first one's target, so that shortcuts never form a
      // chain.
      const original =
        target.kind === 'shortcut'
          ? target.target
          : { storeId: target.homeStoreId, resourceId: target.id }
      const command = shortcutCommand(original, container, store.home, newContentId())
      return (await apply([command])) ? command.id : undefined
    },

    isShortcutTarget({ kind, workId }) {
      // Items within a base cannot be targets. When the store does not know the Desk, only the
      // kind decides.
      const work = store.resource(workId)
      return isOneOf(SHORTCUT_TARGET_KINDS, kind) && !(work && isBase(work))
    },

    // Goes through the version for several items, so that the rule about unsaved text is the same
    // for one.
    deleteResource: (target) => deleteResources([target]),
    deleteResources,
    moveResource: (target, ...where) => moveResources([target], ...where),
    moveResources,
  }
}
