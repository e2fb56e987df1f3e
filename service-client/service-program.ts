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

export interface ServiceScript {
  /** The script under `daemon/dist`, and its words. */
  script: string
  words?: string[]
  environment?: NodeJS.ProcessEnv
}

export interface ServiceStart extends ServiceScript {
  stdio: StdioOptions
  /** Carries structured values over a message channel, typed arrays included. */
  structured?: boolean
}

/** What the functions that start a child take: the file, its words and where it runs. */
export function serviceCommand(
  program: ServiceProgram,
  { script, words = [], environment }: ServiceScript,
) {
  return [
    program.executable,
    [join(program.appRoot, 'daemon', 'dist', script), ...words],
    {
      cwd: program.appRoot,
      windowsHide: true,
      env: {
        ...program.environment,
        ...environment,
        // The desktop runtime's program runs a script like plain Node when this is set.
        ELECTRON_RUN_AS_NODE: '1',
      },
    },
  ] as const
}

export function startServiceScript(
  program: ServiceProgram,
  { stdio, structured, ...script }: ServiceStart,
): ChildProcess {
  const [file, words, options] = serviceCommand(program, script)
  return spawn(file, words, {
    ...options,
    stdio,
    ...(structured && { serialization: 'advanced' as const }),
  })
}
