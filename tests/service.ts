/** Asks the built service directly, as another program on this computer would. */
import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'

export async function askContent<Answer>(
  dataFolder: string,
  request: ContentRequest,
): Promise<Answer> {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'content'], {
    env: { ...process.env, ZARVO_USER_DATA_DIR: dataFolder },
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  child.stdin.end(JSON.stringify(request))
  return JSON.parse(await text(child.stdout)) as Answer
}
