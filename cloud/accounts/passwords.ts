/** Keeping passwords so that neither the file nor the time of an answer gives one away. */

import { randomBytes, scrypt, type ScryptOptions, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { newPasswordFailure, SignInError } from '@zarvo/contracts/cloud/profile'

/** What one guess costs: 16 MiB of memory, five times over. It is kept with every hash. */
const COST = { N: 2 ** 14, r: 8, p: 5 }
const MEMORY = 64 * 1024 * 1024
const LENGTH = 32

const deriveKey = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)

export function checkNewPassword(password: unknown): asserts password is string {
  const failure = newPasswordFailure(typeof password === 'string' ? password : '')
  if (failure) throw new SignInError(failure)
}

/** `caller` is who asks for the work, as with all that costs so much. */
export async function hashPassword(caller: string, password: string): Promise<string> {
  const salt = randomBytes(16)
  const hash = await derive(caller, password, salt, COST)
  return [COST.N, COST.r, COST.p, salt.toString('base64'), hash.toString('base64')].join('$')
}

/** Takes the same time when there is no hash to compare with, and then answers no. */
export async function isPassword(
  caller: string,
  password: string,
  kept: string | null | undefined,
) {
  const [N, r, p, salt = '', expected = ''] = (kept ?? NOBODYS).split('$')
  const cost = { N: Number(N), r: Number(r), p: Number(p) }
  const hash = await derive(caller, password, Buffer.from(salt, 'base64'), cost)
  return timingSafeEqual(hash, Buffer.from(expected, 'base64')) && Boolean(kept)
}

const NOBODYS = [
  COST.N,
  COST.r,
  COST.p,
  randomBytes(16).toString('base64'),
  randomBytes(LENGTH).toString('base64'),
].join('$')

/**
 * How many may be worked on or wait, of all that anybody asks for: each costs a good part of a second,
 * and the next person to sign in should not wait for a crowd, nor find its places taken by one caller.
 */
const MOST_PENDING = 16
const MOST_OF_ONE = 12
/** Who asked for each. */
const pending: string[] = []

/** Keyboards write the same letters in different ways, which must all open the account. */
async function derive(caller: string, password: string, salt: Buffer, cost: ScryptOptions) {
  const own = pending.filter((one) => one === caller).length
  if (pending.length >= MOST_PENDING || own >= MOST_OF_ONE) throw new SignInError('unavailable')
  pending.push(caller)
  try {
    return await deriveKey(password.normalize('NFKC'), salt, LENGTH, { ...cost, maxmem: MEMORY })
  } finally {
    pending.splice(pending.indexOf(caller), 1)
  }
}
