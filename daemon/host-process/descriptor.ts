/**
 * The running host's own description, by which every process of the person finds it. The file is
 * written last at a start, when the host takes requests, and goes first at a stop; one that a killed
 * host left behind is told by the lock that nobody holds any more.
 */

import { existsSync } from 'node:fs'
import { jsonObject } from '@zarvo/basics/json'
import type { HostDescriptor as HostAddress } from '@zarvo/service-client/host-request'
import { isLocked } from '@zarvo/sqlite/lock'
import type { DataFolder } from '../base/data-folder.ts'
import { readJsonFile, writeInPlace, writePrivateFile } from '@zarvo/basics/node/private-file'

/** More than any description takes. */
const ROOM = 512

export interface HostDescriptor extends HostAddress {
  build: string
  pid: number
}

export function writeDescriptor(folder: DataFolder, descriptor: HostDescriptor): void {
  const text = JSON.stringify(descriptor)
  try {
    writePrivateFile(folder.hostDescriptor, text)
  } catch (failure) {
    if (!existsSync(folder.hostDescriptor)) throw failure
    writeInPlace(folder.hostDescriptor, text)
  }
}

/**
 * Leaves an empty file, or makes one: on a full disk there is no other room for the next host's
 * description, without which nobody finds it.
 */
export function clearDescriptor(folder: DataFolder): void {
  if (existsSync(folder.hostDescriptor)) writeInPlace(folder.hostDescriptor, '')
  else writePrivateFile(folder.hostDescriptor, ' '.repeat(ROOM))
}

/** The host that runs and takes requests, when there is one. */
export function runningHost(folder: DataFolder): HostDescriptor | undefined {
  if (!describedHost(folder) || !isLocked(folder.hostLock)) return
  // Read again: the lock may be that of a host which took the place of the described one just now.
  return describedHost(folder)
}

function describedHost(folder: DataFolder): HostDescriptor | undefined {
  const descriptor = readJsonFile(folder.hostDescriptor)
  return isDescriptor(descriptor) ? descriptor : undefined
}

function isDescriptor(value: unknown): value is HostDescriptor {
  return (
    jsonObject(value) &&
    typeof value.url === 'string' &&
    typeof value.token === 'string' &&
    typeof value.instanceId === 'string' &&
    typeof value.build === 'string' &&
    typeof value.pid === 'number'
  )
}
