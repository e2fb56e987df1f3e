/**
 * How the cloud names its records: a prefix that tells the kind, then 26 characters that begin with the
 * time of creation, so that ids of one kind sort by their age.
 */

/** Crockford's digits in lower case; a character's value is its place. */
export const alphabet = '0123456789abcdefghjkmnpqrstvwxyz'
export const suffixLength = 26

const TIME_LENGTH = 10
const suffix = new RegExp(`^[${alphabet}]{${suffixLength}}$`)

export type CloudIdPrefix =
  | 'account'
  | 'device'
  | 'workspace'
  | 'workspace_member'
  | 'invitation'
  | 'teamspace'
  | 'teamspace_member'
  | 'workspace_audit'

/** The part of an id after its prefix: ten characters of the time, then sixteen random ones. */
export function ulid(now = Date.now()): string {
  let time = ''
  for (let rest = now; time.length < TIME_LENGTH; rest = Math.floor(rest / 32)) {
    time = alphabet.charAt(rest % 32) + time
  }
  const random = crypto.getRandomValues(new Uint8Array(suffixLength - TIME_LENGTH))
  return time + Array.from(random, (byte) => alphabet.charAt(byte % 32)).join('')
}

export function createId(prefix: CloudIdPrefix): string {
  return `${prefix}__${ulid()}`
}

export function isId(prefix: CloudIdPrefix, value: unknown): value is string {
  const start = `${prefix}__`
  return (
    typeof value === 'string' && value.startsWith(start) && suffix.test(value.slice(start.length))
  )
}
