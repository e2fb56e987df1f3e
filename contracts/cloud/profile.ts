/** Signing in to the cloud, and the account's picture. */

/** The maker's cloud, used when no other is configured. */
export const ZARVO_CLOUD = 'https://cloud.zarvo.example'

/** Bytes of the encoded picture that the cloud keeps for an account. */
export const MAX_AVATAR_BYTES = 64 * 1024

/** Why a sign-in, or an e-mail about the account, did not succeed. */
export const ACCOUNT_SIGN_IN_FAILURES = [
  'invalid-credentials',
  'email-not-verified',
  'password-too-short',
  'password-too-long',
  'rate-limited',
  'challenge-failed',
  'provider-failed',
  'provider-email-unverified',
  'cancelled',
  'expired',
  'unreachable',
  'unavailable',
] as const
export type AccountSignInFailure = (typeof ACCOUNT_SIGN_IN_FAILURES)[number]

/** Signing in, or an e-mail about the account, did not succeed. The window has the words for it. */
export class SignInError extends Error {
  readonly failure: AccountSignInFailure

  constructor(failure: AccountSignInFailure) {
    super(`Sign-in failed: ${failure}`)
    this.failure = failure
  }
}

/** What is wrong with the length of a new password, when anything is. */
export function newPasswordFailure(password: string): AccountSignInFailure | undefined {
  if (password.length < 8) return 'password-too-short'
  return password.length > 128 ? 'password-too-long' : undefined
}
