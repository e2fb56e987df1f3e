/** Keeping passwords so that neither the file nor the time of an answer gives one away. */

import { randomBytes, scrypt, type ScryptOptions, timingSafeEqual } from 'node:crypto'
import { newPasswordFailure, SignInError } from '@zarvo/contracts/cloud/profile'

/** What one guess costs: 16 MiB of memory, five times over. It is kept with every hash. */
const COST = { N: 2 ** 14, r: 8, p: 5 }
const MEMORY = 64 * 1024 * 1024
const LENGTH = 32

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

/** Keyboards write the same letters in different ways, which must all open the account. */
function derive(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(password.normalize('NFKC'), salt, LENGTH, { ...cost, maxmem: MEMORY }, (error, key) =>
      error ? reject(error) : resolve(key),
    )
  })
}
