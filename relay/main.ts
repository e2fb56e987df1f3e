/**
 * Runs a relay as a program of its own. `ZARVO_RELAY_SECRET` is what the cloud signs tickets with,
 * `ZARVO_CLOUD_URL` where that cloud is, and `ZARVO_RELAY_PORT` where the relay listens.
 */

import { startRelay } from './start.ts'

const USUAL_PORT = 47_710

const { ZARVO_RELAY_SECRET: secret, ZARVO_CLOUD_URL: cloud, ZARVO_RELAY_PORT: port } = process.env

async function run() {
  if (!secret || !cloud) throw new Error('ZARVO_RELAY_SECRET and ZARVO_CLOUD_URL are missing.')
  const relay = await startRelay({
    secret,
    cloud: () => cloud,
    port: port ? Number(port) : USUAL_PORT,
  })
  console.info(`Zarvo’s relay takes connections at port ${relay.port}`)
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => {
      void relay.close()
    })
  }
}

run().catch((failure: unknown) => {
  console.error(failure)
  process.exitCode = 1
})
