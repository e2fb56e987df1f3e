/** What windows ask about the copies on this device and the account's other devices. */

import type { JsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { SignedRecord } from '@zarvo/contracts/relay'
import type { SignedIn } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openStores } from '../stores/index.ts'
import { fetchFile, searchAlsoThere } from './cloud-files.ts'
import type { Copies } from './copies.ts'
import type { AccountDevices } from './devices.ts'
import type { EarlierContent } from './earlier.ts'
import type { Link } from './link.ts'
import { answerQuestion } from './questions.ts'
import type { Rounds } from './rounds.ts'

export interface CommandHost {
  copies: Copies
  earlier: EarlierContent
  link: Link
  rounds: Rounds
  devices: AccountDevices
}

/** Answers what it did beyond the status, or why it failed. */
type Act = (command: SyncCommand, signedIn: SignedIn) => Promise<Partial<SyncStatus> | void>

/** Those that change nothing, and leave what failed before on show. */
const QUESTIONS = ['export-attention', 'export-unsent', 'fetch-file', 'query', 'search']

/**
 * The command 'query' gives true and 'resolve-attention' gives false; 'status' is not on the list
 * either, so it counts with those that act.
 */
export const isQuestion = ({ type }: SyncCommand): boolean => QUESTIONS.includes(type)

export function syncCommands(context: Context, host: CommandHost): Record<string, Act> {
  const { copies, earlier, link, rounds, devices } = host
  const { bytes } = context.use(openStores)

  // Looks among the listed stores only, so a copy that is still being filled is refused. It
  // answers the replica of the personal store, which means that the attention commands below do
  // not reach workspaces.
  function copyFor(signedIn: SignedIn) {
    const store = copies.personal(signedIn)
    if (!store) throw new Refusal('Your content is still being made ready on this device.')
    return store.replica
  }

  // Gives the first two arguments of giveUp, retry and both. A field that is missing becomes the
  // text 'undefined', which then has to match nothing.
  const named = ({ id, commitId }: JsonObject) => [String(id), String(commitId)] as const
  const lookAtAll = async () => ({ failure: await rounds.runAll() })

  return {
    // Wakes the rounds without waiting for them, so a window gets its answer at once.
    async status() {
      rounds.wake()
    },
    prepare: lookAtAll,
    'refresh-workspaces': lookAtAll,
    // The choice is carried out here before anything is sent. Joining puts the earlier commits
    // into the personal copy, which startPersonal begins when there is none.
    async 'earlier-content'({ action }, signedIn) {
      if (action === 'join') earlier.join(copies.startPersonal(signedIn))
      else if (action === 'set-aside') earlier.setAside()
      else throw new Refusal('Choose what becomes of the content on this computer.')
      // A failure here is answered as it is. Without one, commits that are still pending get a
      // second sending. The copy is taken through startPersonal, since personal finds nothing
      // until it is listed.
      const failure = await rounds.sendAll()
      // What joins is sent once the copy is whole.
      const isLeft = !failure && copies.startPersonal(signedIn).replica.pending > 0
      return { failure: isLeft ? await rounds.sendAll() : failure }
    },
    async 'remove-device'({ deviceId, removal }) {
      try {
        await devices.remove(String(deviceId), removal as SignedRecord | undefined)
      } catch (reason) {
        return { failure: reason instanceof Refusal ? 'refused' : 'offline' }
      }
    },
    // Any action other than 'keep' counts as a retry, and a round runs only when the copy took the
    // commit up again.
    async 'resolve-attention'({ action, ...item }, signedIn) {
      const copy = copyFor(signedIn)
      if (action === 'keep') copy.giveUp(...named(item))
      else if (copy.retry(...named(item))) await rounds.run()
    },
    async 'export-attention'(item, signedIn) {
      const both = copyFor(signedIn).both(...named(item))
      if (!both) return {}
      const { commits, item: left, current = null } = both
      // JSON leaves out keys that are undefined, so null stands for a missing item and the
      // exported text keeps the key.
      const yours = { item: left ?? null, commands: commits }
      const title = left?.title ?? ''
      return { exported: JSON.stringify({ title, yours, current }, undefined, 2) }
    },
    'export-unsent': async (_, signedIn) => ({ exported: copies.unsent(signedIn) }),
    'fetch-file': async ({ versionId }, signedIn) => ({
      fetched: await fetchFile(link, String(versionId), copies.all(signedIn), bytes),
    }),
    query: async (command) => answerQuestion(command, context),
    // What is here is looked up first. Without a reached cloud that is the whole answer, and
    // nobody waits.
    async search(command) {
      const here = answerQuestion(command, context)
      return rounds.isReached ? searchAlsoThere(link, command, here) : here
    },
  }
}
