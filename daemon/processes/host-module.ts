/**
 * Programs that plugins run. A plugin names beforehand which ones it may start; they run in the open
 * folder, and end with the plugin, its window or the folder.
 */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import type { Context } from '../base/context.ts'
import type { FolderCall, StartModule } from '../base/host-module.ts'
import { openLaunch } from '../launch/index.ts'
import { PluginProcess } from './plugin-process.ts'
import { type PluginRequest, pluginRequest, type StartOptions } from './requests.ts'

/**
 * Counts the entries of one scope, which include ended programs until forgetOver drops them.
 */
const MOST_PROCESSES = 32

/** How long a plugin may be silent: a window in the background hardly gets to say anything. */
const PATIENCE = 3 * MINUTE

/** Until a view tells its size. */
const SIZE = { cols: 80, rows: 24 }

/** What one run of a plugin may start, and has. */
interface Scope {
  client: string
  folderId: string
  executables: readonly string[]
  processes: Map<string, PluginProcess>
  /**
   * Closes the scope when it fires; a keepalive starts its time anew.
   */
  late: NodeJS.Timeout
  /**
   * Tells a start that is still waiting for the launch that its scope is gone, since it holds the
   * object and not the map entry.
   */
  isClosed: boolean
}

/**
 * The scopes live in the closure of one started module, under the id that requests carry. A scope
 * has to be opened before anything can start in it, and it goes by a close request, by silence, by
 * the release of its window or folder, or with the module.
 */
export function processesModule(context: Context): StartModule {
  return () => {
    const launch = context.use(openLaunch)
    const scopes = new Map<string, Scope>()

    function open(id: string, executables: readonly string[], { client, target }: FolderCall) {
      // Replacing the entry would lose hold of its processes, and the old timer, which goes by id,
      // would later close the new scope.
      if (scopes.has(id)) throw new Refusal('These plugin programs are open already.')
      scopes.set(id, {
        client,
        folderId: target.workspace.daemonFolderId,
        executables,
        processes: new Map(),
        late: setTimeout(() => void close(id), PATIENCE),
        isClosed: false,
      })
    }

    async function close(id: string) {
      const scope = scopes.get(id)
      if (!scope) return
      // Removed before anything is awaited, so a second close finds nothing and requests that come
      // meanwhile are refused.
      scopes.delete(id)
      scope.isClosed = true
      clearTimeout(scope.late)
      await Promise.all([...scope.processes.values()].map((process) => process.end()))
    }

    /** A plugin need not stop what has ended by itself. */
    function forgetOver({ processes }: Scope) {
      // isOver is set by a read that reported the end, so a program with unread output or an
      // unread exit code keeps its entry.
      for (const [id, { isOver }] of processes) if (isOver) processes.delete(id)
    }

    async function start(scope: Scope, options: StartOptions, folder: string): Promise<string> {
      const { executable, args, input, pty, timeoutMs } = options
      if (!scope.executables.includes(executable)) {
        throw new Refusal(`This plugin does not say that it runs “${executable}”.`)
      }
      // Ended programs are cleared only when the scope is full; until then their last reading can
      // be repeated. The second check counts what is left.
      if (scope.processes.size >= MOST_PROCESSES) forgetOver(scope)
      if (scope.processes.size >= MOST_PROCESSES) {
        throw new Refusal(`A plugin runs at most ${MOST_PROCESSES} programs. Stop one first.`)
      }
      const id = randomUUID()
      const process = new PluginProcess()
      // Entered before the first await, so that overlapping starts count too: with 31 entries, two
      // starts at once cannot both get in. A failure takes the entry out again.
      scope.processes.set(id, process)
      try {
        const found = await launch.find(executable)
        if (!found) throw new Refusal(`“${executable}” is not installed on this computer.`)
        // What find returns begins the command line, and the arguments of the plugin follow it.
        const command = [...found, ...args]
        const setting = { folder, environment: await launch.environment() }
        if (pty) await process.startInTerminal(launch, command, { ...setting, ...SIZE }, input)
        else await process.startWithPipes(launch, command, setting, input)
      } catch (failure) {
        scope.processes.delete(id)
        throw failure
      }
      // The plugin may have ended meanwhile.
      if (scope.isClosed) void process.end()
      // With 0 no timer is set. The timer is unreferenced, so that it does not keep the service
      // alive by itself.
      if (timeoutMs > 0) setTimeout(() => void process.end(), timeoutMs).unref()
      return id
    }

    function act(request: PluginRequest, call: FolderCall): unknown {
      if (request.action === 'open') return open(request.scope, request.executables, call)
      const scope = scopes.get(request.scope)
      // One check covers both an unknown scope, where the client is undefined, and a scope that
      // belongs to another window.
      if (scope?.client !== call.client) {
        // Whoever ends twice has what it wants.
        if (request.action === 'close') return
        throw new Refusal('The programs of this plugin have ended. Reload the plugin.')
      }
      switch (request.action) {
        case 'keepalive':
          // Only this action renews the patience; reading and writing do not.
          return void scope.late.refresh()
        case 'close':
          return close(request.scope)
        case 'start':
          return start(scope, request, call.target.project)
      }
      const process = scope.processes.get(request.id)
      // Handled before the check for a missing process, so that stopping twice succeeds. The entry
      // goes first, and later reads are refused even while the program is still ending.
      if (request.action === 'stop') {
        scope.processes.delete(request.id)
        return process?.end()
      }
      if (!process) throw new Refusal('This program was stopped.')
      switch (request.action) {
        case 'read':
          return process.read()
        case 'write':
          return process.write(request.data)
        case 'resize':
          return process.resize(request)
      }
    }

    return {
      handlers: { pluginProcess: (call) => act(pluginRequest(call.argument), call) },
      activity: () => ({
        operations: [...scopes.values()]
          .flatMap(({ processes }) => [...processes.values()])
          .filter(({ isRunning }) => isRunning).length,
      }),
      released(client, folderId) {
        // Without a folder, all scopes of the client are left. close deletes entries during this
        // loop, which a Map allows.
        for (const [id, scope] of scopes) {
          const isLeft = folderId === undefined || scope.folderId === folderId
          if (scope.client === client && isLeft) void close(id)
        }
      },
      async close() {
        // The keys are copied first because close deletes them. The name means the function above,
        // as a method's own name is not in scope in its body.
        await Promise.all([...scopes.keys()].map(close))
      },
    }
  }
}
