/** The release channel that the person chose, kept in a file of the application's data. */
import { readFileSync } from 'node:fs'
import { rename, writeFile } from 'node:fs/promises'
import { UPDATE_CHANNELS, type UpdateChannel } from '@zarvo/contracts/daemon/shell'

export function updateChannel(value: unknown): UpdateChannel | undefined {
  return UPDATE_CHANNELS.find((channel) => channel === value)
}

/** The chosen channel; until one is chosen, a beta version follows the beta channel. */
export function readUpdateChannel(file: string, version: string): UpdateChannel {
  const usual = version.includes('-') ? 'beta' : 'stable'
  try {
    return updateChannel(JSON.parse(readFileSync(file, 'utf8')).channel) ?? usual
  } catch {
    return usual
  }
}

/** Replaces the file in one step, so that a reader never sees half of it. */
export async function writeUpdateChannel(file: string, channel: UpdateChannel): Promise<void> {
  await writeFile(`${file}.partial`, `${JSON.stringify({ channel })}\n`)
  await rename(`${file}.partial`, file)
}
