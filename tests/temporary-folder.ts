import { mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, onTestFinished, TestRunner } from 'vitest'

/** An empty folder that goes with the test that asks for it, or else with all of the file's tests. */
export function temporaryFolder(): string {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'zarvo-test-')))
  const whenOver = TestRunner.getCurrentTest() ? onTestFinished : afterAll
  // A program that has just ended may still write its last words there.
  whenOver(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}
