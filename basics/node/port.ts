/**
 * The port of a server on this computer. It is drawn once and kept, since windows and mailed links name
 * it; a new one is drawn only when another program has taken it.
 */

import { readFileSync, writeFileSync } from 'node:fs'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'

/** Starts to listen and gives the port. */
export async function listenOnKeptPort(server: Server, file: string, host?: string) {
  const kept = keptPort(file)
  try {
    return await listen(server, kept, host)
  } catch (failure) {
    if (kept === 0 || !isTaken(failure)) throw failure
    return await listen(server, 0, host)
  } finally {
    const { port } = (server.address() as AddressInfo | null) ?? { port: kept }
    if (port !== kept) writeFileSync(file, `${port}\n`, { mode: 0o600 })
  }
}

export function listen(server: Server, port: number, host?: string): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve((server.address() as AddressInfo).port)
    })
  })
}

function keptPort(file: string): number {
  try {
    const port = Number(readFileSync(file, 'utf8'))
    return Number.isInteger(port) && port > 0 && port < 65_536 ? port : 0
  } catch {
    return 0
  }
}

function isTaken(failure: unknown): boolean {
  return failure instanceof Error && 'code' in failure && failure.code === 'EADDRINUSE'
}
