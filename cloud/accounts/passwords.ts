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

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const hash = await derive(password, salt, COST)
  return [COST.N, COST.r, COST.p, salt.toString('base64'), hash.toString('base64')].join('$')
}

/** Takes the same time when there is no hash to compare with, and then answers no. */
export async function isPassword(password: string, kept: string | null | undefined) {
  const [N, r, p, salt = '', expected = ''] = (kept ?? NOBODYS).split('$')
  const cost = { N: Number(N), r: Number(r), p: Number(p) }
  const hash = await derive(password, Buffer.from(salt, 'base64'), cost)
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
 * and the next person to sign in should not wait for a crowd.
 */
const MOST_PENDING = 16
let pending = 0

/** Keyboards write the same letters in different ways, which must all open the account. */
async function derive(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  if (pending >= MOST_PENDING) throw new SignInError('unavailable')
  pending += 1
  try {
    return await deriveKey(password.normalize('NFKC'), salt, LENGTH, { ...cost, maxmem: MEMORY })
  } finally {
    pending -= 1
  }
}
