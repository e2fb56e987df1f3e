/*
 * Occupies a port, writes it into the file as the kept one, and checks that a server then gets
 * another port, which replaces it in the file.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { listen, listenOnKeptPort } from './port.ts'

test('a kept port that another program or the system has taken gives way to a new one', async () => {
  const file = join(temporaryFolder(), 'port')
  const other = createServer()
  const taken = await listen(other, 0, '127.0.0.1')
  for (const code of ['EADDRINUSE', 'EACCES']) {
    writeFileSync(file, `${taken}\n`)
    const server = createServer()
    // Systems that keep ranges of ports for themselves say so by another code than the one of here.
    server.prependListener('error', (failure) => Object.assign(failure, { code }))
    // The prepended listener runs before the one that `once` adds, so the code is already replaced
    // when `isTaken` reads it.
    const port = await listenOnKeptPort(server, file, '127.0.0.1')
    expect([port === taken, readFileSync(file, 'utf8')]).toEqual([false, `${port}\n`])
    server.close()
  }
  other.close()
})
