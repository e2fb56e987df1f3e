/** Plugins for tests, as their authors would send them, and a place that keeps them. */
import type { PluginStorageRequest } from '@zarvo/contracts/daemon/plugin-storage'

export const ICON = { path: 'M4 4h16v16H4z' }

/** A manifest with a script and nothing else. */
export function manifestOf(change: object = {}, contributes: object = {}) {
  return {
    id: 'acme.notes',
    name: 'Notes',
    version: '1.0.0',
    apiVersion: 1,
    runtime: 'client',
    main: 'main.js',
    permissions: [] as string[],
    contributes: { commands: [], views: [], ...contributes },
    ...change,
  }
}

/** A type of records that have nothing but a title. */
export const recordType = (type: string, title: string) => ({
  type,
  title,
  icon: ICON,
  titleField: 'title',
  schema: {
    type: 'object',
    required: ['title'],
    additionalProperties: false,
    properties: { title: { type: 'string', minLength: 1, maxLength: 100 } },
  },
})

export const MIDNIGHT = {
  id: 'midnight',
  title: 'Midnight',
  colorScheme: 'dark',
  tokens: { '--ed-background': '#101014', '--ed-foreground': '#f2f2f5' },
}

/** A plugin of nothing but themes. */
export function themeBundle(id = 'acme.themes', themes: object[] = [MIDNIGHT]) {
  const { main: _, ...manifest } = manifestOf({ id, name: 'Night themes' }, { themes })
  return { manifest, files: {} }
}

type Change = Exclude<PluginStorageRequest, { method: 'list' | 'get' }>

/** The service's plugin storage, in memory. */
export function pluginStorageInMemory() {
  const installs = new Map<string, { bundle: unknown; enabled: boolean }>()
  const values = new Map<string, unknown>()
  const asked: PluginStorageRequest[] = []

  function change(request: Change) {
    if (request.method === 'remove') installs.delete(request.id)
    else if (request.method === 'set') values.set(`${request.owner} ${request.key}`, request.value)
    else {
      const { manifest } = request.record.bundle as { manifest: { id: string } }
      installs.set(manifest.id, request.record)
    }
  }

  return {
    installs,
    values,
    /** Every request so far. */
    asked,
    async request(request: PluginStorageRequest): Promise<unknown> {
      asked.push(request)
      if (request.method === 'list') return structuredClone([...installs.values()])
      if (request.method === 'get') return values.get(`${request.owner} ${request.key}`)
      return change(structuredClone(request))
    },
  }
}
