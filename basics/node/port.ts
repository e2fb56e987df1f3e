/** How servers on this computer come by their port. */

import { once } from 'node:events'
import { readFileSync, writeFileSync } from 'node:fs'
import type { AddressInfo, Server } from 'node:net'

/**
 * On the port that the file keeps. It is drawn once, since windows and mailed links name it; a new one is
 * drawn only when another program has taken it.
 */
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

/** At 0, the system chooses the port. Without a host, other computers reach it too. */
export async function listen(server: Server, port: number, host?: string): Promise<number> {
  server.listen(port, host)
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

function keptPort(file: string): number {
  try {
    const port = Number(readFileSync(file, 'utf8'))
    return Number.isInteger(port) && port > 0 && port < 65_536 ? port : 0
  } catch {
    return 0
  }
}

/** By another program, or by the system, which may keep whole ranges of ports for itself. */
export function isTaken(failure: unknown): boolean {
  const { code } = Object(failure) as NodeJS.ErrnoException
  return code === 'EADDRINUSE' || code === 'EACCES'
}
