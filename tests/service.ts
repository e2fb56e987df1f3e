/** Asks the built service directly, as another program on this computer would. */
import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { ExecutionRequest } from '@zarvo/contracts/daemon/execution-registry'

async function ask(dataFolder: string, command: string, request: object): Promise<unknown> {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', command], {
    env: { ...process.env, ZARVO_USER_DATA_DIR: dataFolder },
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  child.stdin.end(JSON.stringify(request))
  return JSON.parse(await text(child.stdout))
}

export async function askContent<Answer>(
  dataFolder: string,
  request: ContentRequest,
): Promise<Answer> {
  return (await ask(dataFolder, 'content', request)) as Answer
}

/** Asks about the host, which `connect` starts when none runs. */
export const askExecution = (dataFolder: string, request: ExecutionRequest) =>
  ask(dataFolder, 'execution', request)
