/** Finds, starts, reviews or stops the local service's host, by running its `attach` command once. */

import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { serviceValue, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { LocalReview } from '@zarvo/contracts/daemon/shell'
import type { HostDescriptor } from './host-request.ts'
import { serviceCommand, type ServiceProgram } from './service-program.ts'

export interface AttachOptions {
  appRoot: string
  /** The origin of the interface's main page. */
  parentOrigin: string
  /** A folder to open at the start. */
  project?: string
}

/** What the command is asked for, and what it answers. */
export interface AttachModes {
  /**
   * The host, started when there is none; `restartInstanceId` replaces the instance that has an
   * update pending, and with `existingInstanceId` none is started.
   */
  attach: {
    asked: { restartInstanceId?: string; existingInstanceId?: string }
    answer: HostDescriptor
  }
  restore: {
    asked: { restore: { instanceId: string; snapshot: string } }
    answer: { descriptor: HostDescriptor; restored: unknown }
  }
  review: { asked: { review: true }; answer: LocalReview }
  stop: { asked: { stop: { instanceId: string | null } }; answer: null }
}

const ANSWER_TIMEOUT = 180_000
const LARGEST_ANSWER = 1024 * 1024

export async function attachLocalHost<Mode extends keyof AttachModes>(
  program: ServiceProgram,
  options: AttachOptions,
  mode: AttachModes[Mode]['asked'],
): Promise<AttachModes[Mode]['answer']> {
  const [file, words, surroundings] = serviceCommand(program, {
    script: 'daemon-cli.js',
    words: ['attach'],
    environment: { ZARVO_HOST_ATTACH: JSON.stringify({ options, ...mode }) },
  })
  const { stdout } = await promisify(execFile)(file, words, {
    ...surroundings,
    timeout: ANSWER_TIMEOUT,
    maxBuffer: LARGEST_ANSWER,
  }).catch((failure: { stderr?: string }) => {
    // A command that could not even begin says why on standard error.
    throw new Error(failure.stderr?.trim() || 'The local Zarvo service does not answer.')
  })
  return serviceValue(JSON.parse(stdout) as ServiceResult<AttachModes[Mode]['answer']>)
}
