/** What the sign-in screen needs of whoever signs people in, and why that may not succeed. */
import { isOneOf } from '@zarvo/basics/values'
import {
  ACCOUNT_SIGN_IN_FAILURES,
  type AccountSignInFailure,
  SignInError,
} from '@zarvo/contracts/cloud/profile'
import type { AccountAnswer, MailFile, SignInMethods } from '@zarvo/contracts/daemon/account'

/** Shows that a person asks for an e-mail; nothing where the cloud does not check it. */
export type ChallengeToken = string | null | undefined

export interface SignInService {
  /** The cloud's origin, once it is known. */
  readonly cloud: string | undefined
  /** A sign-in for which the person is away at a provider's page, or which failed there. */
  readonly pending: AccountAnswer['signingIn']
  methods(): Promise<SignInMethods>
  signIn(email: string, password: string): Promise<void>
  signUp(email: string, password: string, locale: string, challenge: ChallengeToken): Promise<void>
  resendVerification(email: string, locale: string, challenge: ChallengeToken): Promise<void>
  /** Gives the mail itself where the cloud of this computer wrote it, or null when it wrote none. */
  resetPassword(
    email: string,
    locale: string,
    challenge: ChallengeToken,
  ): Promise<MailFile | null | undefined>
  /** Opens a provider's page in the person's browser. */
  social(provider: string): Promise<void>
  cancelSocial(): Promise<void>
}

/** The reason that a failure carries: a client that reaches the cloud itself puts it into `code`. */
export function signInFailure(error: unknown): AccountSignInFailure | undefined {
  if (error instanceof SignInError) return error.failure
  if (typeof error !== 'object' || error === null || !('code' in error)) return undefined
  return isOneOf(ACCOUNT_SIGN_IN_FAILURES, error.code) ? error.code : undefined
}
