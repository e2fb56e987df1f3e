/**
 * What a page may ask for. Content is asked of processes that stand ready, since a long answer would
 * hold up everybody else here. Plugin storage and the execution registry are answered in this very
 * process, by the functions behind the commands that the application asks. Everything else is the
 * host's, reached as the application reaches it.
 */

import { fieldsOf } from '@zarvo/basics/json'
import type { TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import { type ServiceResult, toResult } from '@zarvo/contracts/daemon/execution-cause'
import { workspaceMethods } from '@zarvo/contracts/daemon/workspace-calls'
import { assertRequestSize, type ServiceCommandName } from '@zarvo/service-client/request-size'
import type { ServiceCommands } from '@zarvo/service-client/service-commands'
import type { WorkspaceHost } from '@zarvo/service-client/workspace-host'
import type { Context } from '../base/context.ts'
import { answer, checked } from '../base/refusal.ts'
import { pluginStorage } from '../commands/client-plugins.ts'
import { executionAnswer } from '../commands/execution.ts'
import type { PageStreams } from './page-streams.ts'

export interface PageCall {
  argument: unknown
  /** The bytes of the argument as it was sent. */
  size: number
  /** The folder session that the page held when it asked. */
  session: unknown
  page: string
}

export type PageCalls = Record<string, (call: PageCall) => Promise<ServiceResult>>

const TERMINAL_CALLS: TerminalCommand[] = ['terminalList', 'terminalCreate', 'terminalTerminate']

export interface PageServices {
  host: WorkspaceHost
  commands: ServiceCommands
  streams: PageStreams
}

export function pageCalls(context: Context, { host, commands, streams }: PageServices): PageCalls {
  const here =
    (command: ServiceCommandName, respond: (request: unknown, context: Context) => unknown) =>
    ({ argument, size }: PageCall) =>
      answer(() => {
        checked(() => assertRequestSize(command, size), argument)
        return respond(argument, context)
      }, context.system.log)

  const storage = here('client-plugins', pluginStorage)
  const workspace = workspaceMethods.map((method) => [
    method,
    ({ argument, session }: PageCall) => toResult(() => host.run(method, argument, session)),
  ])
  const terminals = TERMINAL_CALLS.map((method) => [
    method,
    ({ argument, session }: PageCall) =>
      toResult(() => host.terminals.command(method, argument, session)),
  ])

  return {
    ...Object.fromEntries([...workspace, ...terminals]),
    terminalProfiles: ({ session }) => toResult(() => host.terminals.profiles(session)),
    content: ({ argument, size }) =>
      toResult(() => {
        assertRequestSize('content', size)
        return commands.run('content', JSON.stringify(argument))
      }),
    execution: here('execution', executionAnswer),
    async clientPlugins(call) {
      const result = await storage(call)
      const reads = ['list', 'get'].includes(String(fieldsOf(call.argument).method))
      if (result.ok && !reads) streams.changedPlugins(call.page)
      return result
    },
  }
}
