/**
 * The road of every change: it shows at once, waits its turn in the window's one queue, is kept in
 * the journal and sent, and is then settled, kept for another try, or taken back with the reason.
 */

import type { Queue } from '@zarvo/basics/queue'
import { isCalendarCommand, isTaskCommand, parseContentOperation } from '@zarvo/contracts/daemon'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { errorMessage } from '@zarvo/modules/errors'
import { type NavigationState, newContentId } from '../state.ts'
import type { ApplyOptions, ContentWriting, Revisions } from '../surface.ts'
import type { OwnRevisions } from './own-revisions.ts'
import type { Flushed, Retrying } from './retrying.ts'
import type { Sending } from './sending.ts'
import type { Showing } from './showing.ts'
import { baselines, descendantsIn, touched } from './touching.ts'

export interface WritingParts {
  enqueue: Queue['run']
  showing: Showing
  own: OwnRevisions
  sending: Sending
  retrying: Retrying
}

export function createWriting(state: NavigationState, parts: WritingParts): ContentWriting {
  const { store, messages, translated, error, notice, pending, unsaved } = state
  const { enqueue, showing, own, sending, retrying } = parts

  async function apply(
    commands: ContentCommand[],
    seen?: Revisions,
    { storeId = storeOfCommands(commands), exact = false }: ApplyOptions = {},
  ): Promise<boolean> {
    let operation: ContentOperation
    try {
      if (storeId === undefined) throw new Error(messages().work.contentUnavailable)
      const revisions = Object.fromEntries(
        // An item that was only foreseen has revision 0, which no operation can name.
        Object.entries(seen ?? {}).map(([id, revision]) => [id, revision || null]),
      )
      operation = parseContentOperation({
        operationId: newContentId(),
        storeId,
        commands,
        revisions,
      })
    } catch (failure) {
      error.value = errorMessage(failure)
      return false
    }
    showing.show(operation)
    // Until its turn comes only this window has it.
    sending.hold(operation)
    return enqueue(() => make(operation, seen && { ...seen }, exact))
  }

  /** The store of the first item that the window knows, or else of what holds it. */
  function storeOfCommands(commands: readonly ContentCommand[]): string | undefined {
    for (const command of commands) {
      const known = store.storeOf(command.id)
      if (known !== undefined) return known
      const holder = 'parentId' in command ? store.storeOf(command.parentId) : undefined
      if (holder !== undefined) return holder
    }
    return store.home?.storeId
  }

  /** An operation's turn: kept ones that touch the same items go first, or it is not made. */
  async function make(
    operation: ContentOperation,
    seen: Revisions | undefined,
    exact: boolean,
  ): Promise<boolean> {
    await state.started()
    const { commands } = operation
    const listed = store.authoritative()
    const ids = touched(commands, seen ?? baselines(listed, commands))
    const ahead = pending.value.filter((earlier) =>
      [...touched(earlier.commands, earlier.revisions)].some((id) => ids.has(id)),
    )
    const flushed = await retrying.flush(ahead)
    if (flushed.retained) {
      const reason = messages().navigation.earlierSaving(titleInTheWay(ahead, ids))
      showing.withdraw(operation.operationId, reason)
      sending.forget(operation)
      error.value = reason
      return false
    }

    const expected = seen ?? baselines(listed, commands)
    const revisions = exact ? { ...expected } : own.expected(commands, expected)
    for (const [id, revision] of Object.entries(revisions)) {
      if (revision === 0) revisions[id] = listed.resource(id)?.revision ?? null
    }
    if (!(await retrying.attempt({ ...operation, revisions }))) return false
    tellRejected(flushed)
    if (pending.value.length > 0) {
      void enqueue(async () => tellRejected(await retrying.flush(pending.value)))
    }
    return true
  }

  /** What the person calls the first item that an operation shares with a kept one. */
  function titleInTheWay(ahead: readonly ContentOperation[], ids: ReadonlySet<string>): string {
    const kept = ahead.find(sending.isPending)
    const shared = kept
      ? [...touched(kept.commands, kept.revisions)].filter((id) => ids.has(id))
      : []
    const titles = shared.map((id) => store.resourceTitle(id))
    return titles.find((title) => title) ?? messages().navigation.untitled
  }

  function tellRejected({ rejected }: Flushed): void {
    const [reason] = rejected
    if (reason === undefined) return
    notice.value = messages().navigation.earlierRejected(rejected.length, translated(reason))
  }

  return {
    apply,

    applyTasks: async (commands, revisions, storeId) =>
      commands.every(isTaskCommand) && apply(commands, revisions, { storeId }),

    applyCalendar: async (commands, revisions, storeId) =>
      commands.every(
        (command) => isCalendarCommand(command) || command.type === 'materialize-task',
      ) && apply(commands, revisions, { storeId }),

    submit: (operation) =>
      enqueue(() => sending.isPending(operation) && retrying.attempt(operation)),

    dismiss: (operation) =>
      enqueue(async () => {
        await state.started()
        if (!unsaved.has(operation.operationId)) return
        await state.act(async () => {
          const { dismissed } = messages().navigation
          await sending.release(operation, dismissed).then(
            () => void (notice.value = dismissed),
            (failure: unknown) => void (error.value = errorMessage(failure)),
          )
        })
      }),

    creation: showing.creation,
    onSave: sending.onSave,
    onTaskWrite: sending.onTaskWrite,
    descendants: (id, view = store) => descendantsIn(view, id),
  }
}
