/** A cloud on a folder of its own for tests, asked over real HTTP as devices ask it. */

import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { SyncController } from '@zarvo/contracts/cloud/devices'
import { DEVICE_CREDENTIAL_HEADER } from '@zarvo/contracts/cloud/headers'
import { Remult } from 'remult'
import { type CloudOptions, startCloud } from '../index.ts'

/**
 * Without `device` no credential header is sent, which is how a test asks as a session that has no
 * device.
 */
export interface Secrets {
  session: string
  device?: string
}

export interface Person extends Secrets {
  email: string
  userId: string
}

const PASSWORD = 'correct horse'

/**
 * Derived from what `testCloud` returns, so a member added there is known to the tests at once.
 */
export type TestCloud = Awaited<ReturnType<typeof testCloud>>

/**
 * Options are spread last and win over the defaults here. A test that passes its own `clock` is no
 * longer moved by `pass`, and one that passes its own `log` leaves `faults` empty.
 */
export async function testCloud(options: Partial<CloudOptions> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-cloud-'))
  const faults: unknown[] = []
  let time = Date.parse('2027-01-01T09:00:00Z')
  const cloud = await startCloud({
    dataFolder: join(folder, 'cloud'),
    storesFolder: join(folder, 'stores'),
    embedded: true,
    clock: () => new Date(time),
    log: { note: () => undefined, fault: (failure) => faults.push(failure) },
    ...options,
  })

  // Keeps the promise of the first call, so a test may close the cloud itself and `remove` can
  // still wait for the same closing without starting another.
  let closed: Promise<void> | undefined
  const close = () => (closed ??= cloud.close())

  function headersOf(secrets?: Secrets): Record<string, string> {
    return {
      ...(secrets && { authorization: `Bearer ${secrets.session}` }),
      ...(secrets?.device !== undefined && { [DEVICE_CREDENTIAL_HEADER]: secrets.device }),
    }
  }

  /** Sends JSON and gives the status with what came back, read where it is JSON. */
  async function ask(
    method: string,
    path: string,
    {
      body,
      raw,
      secrets,
      headers,
    }: {
      body?: unknown
      /** Sent as it is. */
      raw?: string
      secrets?: Secrets
      headers?: Record<string, string>
    } = {},
  ) {
    // `raw` wins over `body`; form parameters go as they are, and other bodies become JSON.
    // Headers of the caller come last and may replace the credentials. Redirects are not followed,
    // so a test sees the redirect answer itself.
    const answer = await fetch(cloud.origin + path, {
      method,
      headers: { ...headersOf(secrets), ...headers },
      body:
        raw ??
        (body === undefined || body instanceof URLSearchParams ? body : JSON.stringify(body)),
      redirect: 'manual',
    })
    const text = await answer.text()
    // The type must match exactly: with a charset after it, `json` stays undefined and just `text`
    // can be read.
    const isJson = answer.headers.get('content-type') === 'application/json'
    return {
      status: answer.status,
      headers: answer.headers,
      text,
      json: isJson ? JSON.parse(text) : undefined,
    }
  }

  /** What a window of a signed-in person reads and calls through. */
  function windowOf(secrets?: Secrets): Remult {
    // Puts the headers of `secrets` in place of those in `init`; the two are not merged.
    const http: typeof fetch = (path, init) =>
      fetch(`${cloud.origin}${path}`, { ...init, headers: headersOf(secrets) })
    return new Remult(http)
  }

  // The cloud's own members come first, so that `close` below takes the place of the cloud's and
  // is the one that tests call.
  return {
    ...cloud,
    folder,
    faults,
    ask,
    windowOf,
    headersOf,
    // Moves the cloud's clock forward without waiting; it stands still between calls.
    pass: (milliseconds: number) => (time += milliseconds),

    /** Signs up with an embedded cloud. */
    async person(email: string): Promise<Person> {
      const { json } = await ask('POST', '/auth/sign-up', { body: { email, password: PASSWORD } })
      return { email, session: json.session, userId: json.profile.userId }
    },

    /** Signs up and registers a computer. */
    async device(person: Secrets, name = 'Desk'): Promise<Secrets & { deviceId: string }> {
      const argument = { name, platform: 'linux' } as const
      const { deviceId, credential } = await windowOf(person).call(
        SyncController.registerDevice,
        undefined,
        argument,
      )
      return { session: person.session, device: credential, deviceId }
    },

    /** The mails that were sent, the oldest first. */
    mails() {
      // Lies within the default `dataFolder`, so it finds nothing of a cloud that was given
      // another one.
      const mailFolder = join(folder, 'cloud/mail')
      return readdirSync(mailFolder)
        .sort()
        .map((file) => readFileSync(join(mailFolder, file), 'utf8'))
    },

    close,
    // Waits for the cloud to close before deleting the folder that it works in.
    async remove() {
      await close()
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
