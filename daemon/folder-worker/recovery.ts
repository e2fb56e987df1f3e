/** What the person sees of texts that could not be saved, and what they decide. */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import type {
  SourceRecoveryResolution,
  SourceRecoveryReview,
} from '@zarvo/contracts/daemon/source-recovery'
import type { Journal, Retained } from './journal.ts'
import type { Saving } from './saving.ts'

/** Windows look for its first words, and have the person review again. */
class ConflictChanged extends Refusal {
  constructor() {
    super('Source conflict changed. Review it again before you choose a version.')
  }
}

export class Recovery {
  readonly #journal: Journal
  readonly #saving: Saving

  constructor(journal: Journal, saving: Saving) {
    this.#journal = journal
    this.#saving = saving
  }

  /** All versions of an entry, with what lies on disk now. */
  async review(id: string): Promise<SourceRecoveryReview> {
    const { typed, standing } = this.#entry(id)
    const { file, baseline, accepted } = typed
    const { text: disk, problem } = await this.#saving.look(file)
    let conflictId: string | undefined
    if (standing.state === 'conflict') {
      // A choice made from an earlier review would be about another text.
      conflictId = standing.disk === disk ? standing.conflictId : randomUUID()
      this.#journal.retain(typed, { ...standing, conflictId, disk, isReviewed: true })
    }
    return {
      id,
      ...(conflictId !== undefined && { conflictId }),
      files: [file],
      baseline: { [file]: baseline },
      accepted: { [file]: accepted },
      disk: { [file]: disk },
      ...(problem !== undefined && { diskErrors: { [file]: problem } }),
    }
  }

  async retry(id: string): Promise<void> {
    await this.#saving.saveText(this.#entry(id).typed)
  }

  /** The text that gives way stays among the file's versions. */
  async resolve({ id, conflictId, choice, operationId }: SourceRecoveryResolution): Promise<void> {
    const request = `${choice} ${conflictId}`
    if (this.#journal.outcome(operationId)?.request === request) return
    const retained = this.#journal.retained(id)
    if (retained?.standing.state !== 'conflict' || retained.standing.conflictId !== conflictId) {
      throw new ConflictChanged()
    }
    const { standing } = retained
    const typed = { ...retained.typed, operationId, request }
    const { file, accepted } = typed

    if (choice === 'disk') {
      // A draft is also given up without a review, whatever has become of the file.
      const isStale = standing.isReviewed && (await this.#saving.look(file)).text !== standing.disk
      if (isStale) throw new ConflictChanged()
      this.#journal.keepVersion(file, accepted)
      return this.#journal.settle(typed, { revision: '' })
    }
    try {
      const outcome = await this.#saving.put(typed, ({ text }) => {
        if (text !== standing.disk) throw new ConflictChanged()
        if (text !== null) this.#journal.keepVersion(file, text)
        return accepted
      })
      this.#journal.settle(typed, outcome)
    } catch (failure) {
      this.#journal.retain(retained.typed, standing)
      throw failure
    }
  }

  #entry(id: string): Retained {
    const entry = this.#journal.retained(id)
    if (entry) return entry
    throw new Refusal('This text is not waiting any more.')
  }
}
