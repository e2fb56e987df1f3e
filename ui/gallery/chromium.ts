/** Finds the Chromium that browser tests drive. */
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const PROGRAMS = ['chromium', 'chromium-browser', 'google-chrome', 'chrome']

/** The program named by the variable `ZARVO_CHROMIUM`, or the first known one on the search path. */
export function findChromium(): string {
  const folders = (process.env['PATH'] ?? '').split(delimiter)
  const candidates = PROGRAMS.flatMap((name) => folders.map((folder) => join(folder, name)))
  const found = [process.env['ZARVO_CHROMIUM'] ?? '', ...candidates].find(isProgram)
  if (!found) throw new Error('Install Chromium, or name its program in ZARVO_CHROMIUM.')
  return found
}

function isProgram(path: string): boolean {
  if (!path) return false
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
