/** The two ways in which the cloud says no. Whatever else is thrown is a fault of its own. */

import { Refusal } from '@zarvo/basics/refusal'
import type { AccountSignInFailure } from '@zarvo/contracts/cloud/profile'

/**
 * A refused call of the window or a device: one sentence for the person and, where programs have to
 * act on it, a code. It is final unless the status is 429 or begins with 5.
 */
export class CallRefusal extends Refusal {
  constructor(
    message: string,
    readonly status = 400,
    readonly code?: string,
  ) {
    super(message)
  }
}

/** Why somebody is not signed in. The window has the words for it. */
export class SignInFailed extends Error {
  constructor(readonly failure: AccountSignInFailure) {
    super(`Sign-in failed: ${failure}`)
  }
}
