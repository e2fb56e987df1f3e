import { mkdtempSync, realpathSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, onTestFinished, TestRunner } from 'vitest'
import { eraseFolder } from './erase-folder.ts'

/** An empty folder that goes with the test that asks for it, or else with all of the file's tests. */
export function temporaryFolder(): string {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'zarvo-test-')))
  const whenOver = TestRunner.getCurrentTest() ? onTestFinished : afterAll
  whenOver(() => eraseFolder(folder))
  return folder
}
