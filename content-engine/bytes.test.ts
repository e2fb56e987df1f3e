/*
 * Exercises the piece store on a real temporary folder, with a clock that the tests move by hand.
 * Texts go in under their SHA-256 digest and are asked for by that name. Some tests go round the
 * interface and cut or remove files on the disk.
 */
import { createHash } from 'node:crypto'
import { rmSync, truncateSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { type Bytes, openBytes } from './bytes.ts'

let folder: string
let bytes: Bytes
let hours: number
beforeEach(() => {
  folder = temporaryFolder()
  hours = 0
  const begun = Date.now()
  // Starts at the real time, because `put` passes no time when it writes a new file; only renewing
  // an existing one uses this clock.
  bytes = openBytes(folder, () => new Date(begun + hours * 3_600_000))
})

function put(text: string): string {
  const digest = createHash('sha256').update(text).digest('hex')
  bytes.put(digest, Buffer.from(text))
  return digest
}

test('bytes come back as they were put', () => {
  const digest = put('seeds')
  put('seeds')
  expect(Buffer.from(bytes.get(digest) ?? []).toString()).toBe('seeds')
  expect([bytes.has(digest), bytes.has('0'.repeat(64))]).toEqual([true, false])
  expect(bytes.get('0'.repeat(64))).toBeUndefined()
})

test('bytes that the disk has lost part of are missing until they come again', () => {
  const text = 'seeds and more seeds'
  const digest = put(text)
  const path = join(folder, digest.slice(0, 2), digest)
  truncateSync(path, 9)
  expect(bytes.get(digest)).toBeUndefined()
  // The cut file still exists and can be renewed, so it is the digest check in `put` that has it
  // written again.
  put(text)
  expect(Buffer.from(bytes.get(digest) ?? []).toString()).toBe(text)
})

test('a copy of some pieces lies in a folder of its own, and outlives them', () => {
  const [kept, other] = [put('kept'), put('other')]
  const beside = join(folder, 'beside')
  bytes.copyInto(beside, [kept, '0'.repeat(64)])
  const copy = openBytes(beside, () => new Date())
  rmSync(join(folder, kept.slice(0, 2)), { recursive: true })
  expect(Buffer.from(copy.get(kept) ?? []).toString()).toBe('kept')
  expect([copy.has(other), copy.has('0'.repeat(64))]).toEqual([false, false])
})

test('only what nothing names goes, and only a day after it was last put', () => {
  const [named, forgotten, again] = ['named', 'forgotten', 'again'].map(put)
  hours = 20
  // Renews the piece at hour 20: at hour 30 it is 10 hours old and stays, while `forgotten` is 30
  // hours old and goes.
  put('again')
  bytes.dropAllBut(new Set([named!]))
  expect(bytes.has(forgotten!)).toBe(true)
  hours = 30
  bytes.dropAllBut(new Set([named!]))
  expect([named, forgotten, again].map((digest) => bytes.has(digest!))).toEqual([true, false, true])
})
