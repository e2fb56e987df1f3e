/**
 * The registry of the agent sessions and terminals that the person saved on this device. Windows
 * change it at the revision they read; whoever comes second reads again and repeats the change.
 */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import type {
  EndpointIdentity,
  ExecutionCommand,
  ExecutionOperation,
  ExecutionResource,
} from '@zarvo/contracts/daemon/execution-registry'
import { type Database, openDatabase } from '@zarvo/sqlite/database'
import type { Context } from '../base/context.ts'
import { environmentId, openState } from '../base/state.ts'
import { openSignals } from '../signals/index.ts'

const FORMAT = [
  (database: Database) => {
    database.exec(
      `CREATE TABLE registry (endpointId TEXT NOT NULL, revision INTEGER NOT NULL) STRICT;
       CREATE TABLE resources (
         position INTEGER PRIMARY KEY,
         id TEXT NOT NULL UNIQUE,
         sessionId TEXT UNIQUE,
         body TEXT NOT NULL
       ) STRICT;
       CREATE TABLE operations (operationId TEXT PRIMARY KEY, revision INTEGER NOT NULL) STRICT;`,
    )
    database.run('INSERT INTO registry VALUES (?, 0)', randomUUID())
  },
]

/** How many revisions back a repeated operation is still recognised. */
const REMEMBERED = 10_000

/** Longer terminal titles are whole command lines, which no list can show. */
const MAX_TERMINAL_TITLE = 80

export interface RegistryState {
  revision: number
  resources: ExecutionResource[]
}

export interface Registry {
  identity(): EndpointIdentity
  read(): RegistryState
  /** Applies a client's operation; a repeated one changes nothing more. */
  applyOperation(operation: ExecutionOperation): RegistryState
  /** Applies changes that the service itself makes, whatever the present revision. */
  apply(commands: readonly ExecutionCommand[]): RegistryState
  close(): void
}

export function openRegistry(context: Context): Registry {
  const { folder, now, launch } = context.system
  const signals = context.use(openSignals)
  const database = openDatabase(folder.bindings, FORMAT)

  function header() {
    const row = database.get<{ endpointId: string; revision: number }>('SELECT * FROM registry')
    if (!row) throw new Error('The execution registry has lost its header.')
    return row
  }

  function read(): RegistryState {
    return database.read(() => ({
      revision: header().revision,
      resources: database
        .all<{ body: string }>('SELECT body FROM resources ORDER BY position')
        .map(({ body }) => JSON.parse(body) as ExecutionResource),
    }))
  }

  function stored(id: string): ExecutionResource | undefined {
    const row = database.get<{ body: string }>('SELECT body FROM resources WHERE id = ?', id)
    return row && (JSON.parse(row.body) as ExecutionResource)
  }

  function put(resource: ExecutionResource) {
    const sessionId = resource.kind === 'agent' ? resource.sessionId : null
    // One conversation is one record, under the id of whoever saved it last.
    database.run('DELETE FROM resources WHERE sessionId = ? AND id <> ?', sessionId, resource.id)
    database.run(
      `INSERT INTO resources (id, sessionId, body) VALUES (?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET sessionId = excluded.sessionId, body = excluded.body`,
      resource.id,
      sessionId,
      JSON.stringify(resource.kind === 'terminal' ? completed(resource) : resource),
    )
  }

  function completed(terminal: ExecutionResource & { kind: 'terminal' }): ExecutionResource {
    const createdAt = terminal.createdAt ?? stored(terminal.id)?.createdAt ?? now().toISOString()
    return { ...terminal, title: shortened(terminal.title), createdAt }
  }

  /** Runs inside a writing transaction. */
  function change(commands: readonly ExecutionCommand[]): number {
    for (const command of commands) {
      if (command.type === 'put') put(command.resource)
      else database.run('DELETE FROM resources WHERE id = ?', command.id)
    }
    database.run('UPDATE registry SET revision = revision + 1')
    return header().revision
  }

  return {
    identity: () => ({
      environmentId: environmentId(context.use(openState)),
      endpointId: header().endpointId,
    }),
    read,
    applyOperation({ operationId, revision, commands }) {
      const changed = database.write(() => {
        const known = 'SELECT 1 FROM operations WHERE operationId = ?'
        if (database.get(known, operationId)) return false
        if (revision !== header().revision) {
          throw new Refusal('Execution bindings changed. Read them again before changing them.')
        }
        const saved = change(commands)
        database.run('INSERT INTO operations VALUES (?, ?)', operationId, saved)
        database.run('DELETE FROM operations WHERE revision < ?', saved - REMEMBERED)
        return true
      })
      // The application that started this process tells its own pages.
      if (changed) signals.raise(launch ? 'sessions' : 'sessions-elsewhere')
      return read()
    },
    apply(commands) {
      database.write(() => change(commands))
      signals.raise('sessions-elsewhere')
      return read()
    },
    close: () => database.close(),
  }
}

/** Cut to what lists show, never through the middle of a character. */
function shortened(title: string): string {
  if (title.length <= MAX_TERMINAL_TITLE) return title
  return title
    .slice(0, MAX_TERMINAL_TITLE)
    .replace(/[\uD800-\uDBFF]$/, '')
    .trimEnd()
}
