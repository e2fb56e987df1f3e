import { Refusal } from '@zarvo/basics/refusal'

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
