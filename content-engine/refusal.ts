import { Refusal } from '@zarvo/basics/refusal'
import type { SyncProblem } from '@zarvo/contracts/daemon/account'
import type { ContentRefusalCode } from '@zarvo/contracts/daemon/content/operation'

/**
 * How the engine says no: a code that tells the sender whether the same change could ever pass, and
 * one sentence for the person. Whatever else is thrown is a fault of ours.
 */
export class ContentRefusal extends Refusal {
  readonly code: ContentRefusalCode
  /** What another device's person is told of a change that meets this once it is sent. */
  readonly problem: SyncProblem

  constructor(code: ContentRefusalCode, message: string, problem: SyncProblem = 'invalid') {
    super(message)
    this.name = 'ContentRefusal'
    this.code = code
    this.problem = problem
  }
}

/** The store no longer stands as the sender saw it. */
export function conflict(
  message: string,
  problem: SyncProblem = 'no-longer-applies',
): ContentRefusal {
  return new ContentRefusal('conflict', message, problem)
}

/** The change breaks a rule of what is stored. */
export function invalid(message: string, problem?: SyncProblem): ContentRefusal {
  return new ContentRefusal('invalid', message, problem)
}

/** The change reaches past what the viewer may do, or past this store. */
export function boundary(message: string, problem: SyncProblem = 'forbidden'): ContentRefusal {
  return new ContentRefusal('boundary', message, problem)
}

/**
 * Runs a check of the contracts. Their errors are sentences for the person and become refusals.
 */
export function checked<Result>(check: () => Result): Result {
  try {
    return check()
  } catch (failure) {
    throw failure instanceof Error ? invalid(failure.message) : failure
  }
}
