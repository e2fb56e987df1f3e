/**
 * What the service answers when something is thrown: a refusal as it stands, and one that a client
 * has to act on, an `ExecutionFailure`, with its cause. Anything else is a fault of the service: it
 * is logged whole and answered with one general sentence, so that no path and no secret gets out.
 */

import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import { type ServiceResult, toResult } from '@zarvo/contracts/daemon/execution-cause'
import { storageRefusal } from '@zarvo/sqlite/refusals'

/** What is told when the service itself went wrong. */
export class Fault extends Refusal {
  constructor() {
    super('The local Zarvo service ran into a problem. Try again; if it stays, restart Zarvo.')
  }
}

/**
 * Runs a check of the contracts on a value from outside. Their errors are sentences for the person,
 * and become refusals here.
 */
export function checked<Value>(check: (value: unknown) => Value, value: unknown): Value {
  try {
    return check(value)
  } catch (failure) {
    throw failure instanceof Error ? new Refusal(failure.message) : failure
  }
}

/** The failure as the person may hear of it. A fault is written to the log on the way. */
export function forPerson(failure: unknown, log: Log): Refusal {
  if (failure instanceof Refusal) return failure
  log.fault(failure)
  return storageRefusal(failure) ?? new Fault()
}

/** Says as well where the log is, for whoever can help with what keeps the service from its work. */
export function tellLog(refusal: Refusal, logFolder: string): Refusal {
  refusal.message = `${refusal.message} The log is in ${logFolder}.`
  return refusal
}

/** Runs an operation and answers its outcome in the envelope that clients read; never fails. */
export function answer(operation: () => unknown, log: Log): Promise<ServiceResult> {
  return toResult(async () => {
    try {
      return (await operation()) ?? null
    } catch (failure) {
      throw forPerson(failure, log)
    }
  })
}
