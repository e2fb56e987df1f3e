/**
 * The plugin storage: which plugins are installed, and small values that plugins and the window keep
 * about them. One window reads all of it at every start, so nothing that would make its answer
 * unreadable is let in.
 */

import { jsonBytes, jsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { clientPluginId, MAX_CLIENT_PLUGIN_DATA_BYTES } from '@zarvo/contracts/daemon/bridge'
import type {
  InstalledPluginRecord,
  PluginStorageRequest,
} from '@zarvo/contracts/daemon/plugin-storage'
import type { Declarations } from '@zarvo/content-engine'
import { openDatabase } from '@zarvo/sqlite/database'
import type { Context } from '../base/context.ts'
import { openSignals } from '../signals/index.ts'
import { declarationsOf, type PluginDeclarations } from './declarations.ts'

const FORMAT = [
  `CREATE TABLE installs (
     position INTEGER PRIMARY KEY,
     id TEXT NOT NULL UNIQUE,
     enabled INTEGER NOT NULL,
     -- What the bundle's manifest says about content. It stands before the bundle, so that no save
     -- has to read through whole bundles.
     declares TEXT NOT NULL,
     bundle TEXT NOT NULL
   ) STRICT;
   CREATE TABLE entries (
     owner TEXT NOT NULL,
     key TEXT NOT NULL,
     value TEXT NOT NULL,
     PRIMARY KEY (owner, key)
   ) STRICT;`,
]

/** What clients take as the answer to `list`, less the envelope around the bundles. */
const MAX_BUNDLES_BYTES = 63 * 1024 * 1024

/** What a plugin from elsewhere may keep in all, so that none fills the disk. */
const MAX_KEPT_BYTES = 64 * 1024 * 1024

export interface Plugins {
  request(request: PluginStorageRequest): unknown
  /** What the installed plugins declare about content, the switched off ones included. */
  declarations(): Declarations
  close(): void
}

export function openPlugins(context: Context): Plugins {
  const { folder, log } = context.system
  const signals = context.use(openSignals)
  const database = openDatabase(folder.plugins, FORMAT)

  function list(): InstalledPluginRecord[] {
    const rows = database.all<{ id: string; enabled: number; bundle: string }>(
      'SELECT id, enabled, bundle FROM installs ORDER BY position',
    )
    return rows.flatMap(({ enabled, bundle }) => {
      try {
        return [{ bundle: JSON.parse(bundle) as unknown, enabled: enabled === 1 }]
      } catch (failure) {
        // A damaged record must not keep the other plugins from starting.
        log.fault(failure)
        return []
      }
    })
  }

  /** A plugin that is installed again keeps its place in the list. */
  function put({ bundle, enabled }: InstalledPluginRecord) {
    const manifest = jsonObject(bundle) ? bundle.manifest : undefined
    const id = jsonObject(manifest) ? manifest.id : undefined
    // A record that cannot be addressed could not be removed, and would hide the others for ever.
    if (!clientPluginId(id)) throw new Refusal('Invalid installed plugin record.')
    const text = JSON.stringify(bundle)
    database.write(() => {
      const others = database.get<{ bytes: number }>(
        'SELECT coalesce(sum(octet_length(bundle)), 0) AS bytes FROM installs WHERE id <> ?',
        id,
      )
      if ((others?.bytes ?? 0) + Buffer.byteLength(text) > MAX_BUNDLES_BYTES) {
        throw new Refusal('The installed plugins take too much space. Remove one to install this.')
      }
      database.run(
        `INSERT INTO installs (id, enabled, bundle, declares) VALUES (?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET
           enabled = excluded.enabled, bundle = excluded.bundle, declares = excluded.declares`,
        id,
        enabled ? 1 : 0,
        text,
        JSON.stringify(declarationsOf(id, manifest)),
      )
    })
  }

  function get(owner: string, key: string): unknown {
    const row = database.get<{ value: string }>(
      'SELECT value FROM entries WHERE owner = ? AND key = ?',
      owner,
      key,
    )
    return row && JSON.parse(row.value)
  }

  function change(request: Exclude<PluginStorageRequest, { method: 'list' | 'get' }>) {
    if (request.method === 'put') return put(request.record)
    // The values that the plugin kept stay, for when it is installed again.
    if (request.method === 'remove')
      return database.run('DELETE FROM installs WHERE id = ?', request.id)
    if (!request.unbounded) checkKept(request)
    database.run(
      `INSERT INTO entries VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value`,
      request.owner,
      request.key,
      JSON.stringify(request.value),
    )
  }

  function checkKept({ owner, key, value }: { owner: string; key: string; value: unknown }) {
    const bytes = jsonBytes(value)
    if (bytes > MAX_CLIENT_PLUGIN_DATA_BYTES) {
      throw new Refusal('Plugin message or value exceeds its size limit.')
    }
    const others = database.get<{ bytes: number }>(
      `SELECT coalesce(sum(octet_length(value)), 0) AS bytes FROM entries
       WHERE owner = ? AND key <> ?`,
      owner,
      key,
    )
    if ((others?.bytes ?? 0) + bytes > MAX_KEPT_BYTES) {
      throw new Refusal('This plugin keeps too much already.')
    }
  }

  function declarations(): Declarations {
    const rows = database
      .all<{ enabled: number; declares: string }>(
        'SELECT enabled, declares FROM installs ORDER BY position',
      )
      .map(({ enabled, declares }) => ({
        enabled: enabled === 1,
        ...(JSON.parse(declares) as PluginDeclarations),
      }))
    return {
      recordTypes: rows.flatMap(({ recordTypes }) => recordTypes),
      predicates: rows.flatMap(({ enabled, predicates }) =>
        predicates.map((predicate) => ({ ...predicate, available: enabled })),
      ),
    }
  }

  return {
    declarations,
    request(request) {
      if (request.method === 'list') return list()
      if (request.method === 'get') return get(request.owner, request.key)
      change(request)
      signals.raise('plugins')
    },
    close: () => database.close(),
  }
}
