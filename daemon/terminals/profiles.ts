/** The shells that a terminal can be opened with. */

import { accessSync, constants, readFileSync } from 'node:fs'
import { basename } from 'node:path'
import type { TerminalProfile } from '@zarvo/contracts/daemon/terminals'
import type { Launch } from '../launch/index.ts'

const WINDOWS_SHELLS = ['pwsh', 'powershell', 'cmd']

/** That of the person comes first; the others are those that this computer lists for everyone. */
export async function shellProfiles({ shell, find }: Launch): Promise<TerminalProfile[]> {
  const paths = process.platform === 'win32' ? await windowsShells(find) : listedShells()
  const profiles = [shell, ...paths].map((path) => ({ id: path, title: basename(path) }))
  // Many systems list one shell in several folders.
  return profiles.filter(
    ({ title }, index) => profiles.findIndex((other) => other.title === title) === index,
  )
}

async function windowsShells(find: Launch['find']): Promise<string[]> {
  return (await Promise.all(WINDOWS_SHELLS.map(find))).flatMap((command) => command?.[0] ?? [])
}

function listedShells(): string[] {
  try {
    const lines = readFileSync('/etc/shells', 'utf8').split('\n')
    return lines.filter((line) => line.startsWith('/') && isProgram(line))
  } catch {
    return []
  }
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}
