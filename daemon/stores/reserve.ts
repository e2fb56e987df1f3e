/**
 * Room that is kept for deleting. That writes before it frees anything, and on a full disk it is what
 * the person turns to.
 */

import { randomBytes } from 'node:crypto'
import { existsSync, rmSync, statfsSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'

const SIZE = 1024 * 1024

const roomBeside = (path: string) => {
  const { bavail, bsize } = statfsSync(dirname(path))
  return bavail * bsize
}

export function keepReserve(path: string): void {
  if (existsSync(path) || roomBeside(path) < 4 * SIZE) return
  // Zeros would take no room on some disks.
  writeFileSync(path, randomBytes(SIZE), { mode: 0o600 })
}

/** Gives up the reserve when somebody deletes on a full disk; answers whether that was so. */
export function useReserve(path: string, request: ContentRequest): boolean {
  if (!makesRoom(request) || roomBeside(path) >= SIZE) return false
  rmSync(path, { force: true })
  return true
}

function makesRoom(request: ContentRequest): boolean {
  if (request.method !== 'apply') return request.method === 'purge'
  return request.operation.commands.every(({ type }) => type.startsWith('delete'))
}
