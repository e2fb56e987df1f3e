/** A context for tests of modules in one process, over a folder of its own unless it is given one. */

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { vi } from 'vitest'
import { Context, type System } from '../base/context.ts'
import { openDataFolder } from '../base/data-folder.ts'

export interface TestContext extends Context {
  /** What was written to the log, faults included. */
  log: string[]
  /** Closes it, and takes its own folder away. */
  remove(): void
}

export function testContext({ folder: given, ...more }: Partial<System> = {}): TestContext {
  const folder = given ?? openDataFolder(mkdtempSync(join(tmpdir(), 'zarvo-context-')))
  const log: string[] = []
  const context = new Context({
    folder,
    now: () => new Date(),
    log: { note: (text) => log.push(text), fault: (failure) => log.push(String(failure)) },
    programs: folder.root,
    environment: {},
    home: folder.root,
    followTimeZone: () => undefined,
    ...more,
  })
  return Object.assign(context, {
    log,
    remove() {
      context.close()
      if (!given) rmSync(folder.root, { recursive: true, force: true })
    },
  })
}

/** Keeps listeners from looking by themselves, so that only the bell brings them news. */
export function withoutRounds(): void {
  vi.spyOn(globalThis, 'setInterval').mockImplementation(() => setTimeout(() => undefined, 0))
}
