/** How the programs of the local service are started: as children, each from its own script. */
import { spawn, type ChildProcess, type StdioOptions } from 'node:child_process'
import { join } from 'node:path'

export interface ServiceProgram {
  /** The folder that the application's files lie in; the service's scripts are under it. */
  appRoot: string
  /** The program that runs scripts: the desktop runtime's own, or a plain Node. */
  executable: string
  environment: NodeJS.ProcessEnv
}

/** The service program beside this very process, which every client of the service can start. */
export function serviceProgram(appRoot: string): ServiceProgram {
  return { appRoot, executable: process.execPath, environment: process.env }
}

export interface ServiceStart {
  /** The script under `daemon/dist`, and its words. */
  script: string
  words?: string[]
  stdio: StdioOptions
  environment?: NodeJS.ProcessEnv
  /** Carries structured values over a message channel, typed arrays included. */
  structured?: boolean
}

export function startServiceScript(
  program: ServiceProgram,
  { script, words = [], stdio, environment, structured }: ServiceStart,
): ChildProcess {
  return spawn(program.executable, [join(program.appRoot, 'daemon', 'dist', script), ...words], {
    cwd: program.appRoot,
    stdio,
    windowsHide: true,
    env: {
      ...program.environment,
      ...environment,
      // The desktop runtime's program runs a script like plain Node when this is set.
      ELECTRON_RUN_AS_NODE: '1',
    },
    ...(structured && { serialization: 'advanced' as const }),
  })
}
