/** The check of what pages ask of the plugin storage, made before anything is read or written. */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { clientPluginId } from './bridge.ts'
import type { InstalledPluginRecord, PluginStorageRequest } from './plugin-storage.ts'

/** The owners under which the window keeps its own preferences about plugins. */
const WINDOW_OWNERS = [
  '@zarvo/appearance',
  '@zarvo/builtins',
  '@zarvo/connections',
  '@zarvo/agents',
]

export function parsePluginStorageRequest(value: unknown): PluginStorageRequest {
  const request = jsonObject(value) ? value : {}
  const has = (...keys: string[]) =>
    onlyKeys(request, ['method', ...keys]) && keys.every((key) => Object.hasOwn(request, key))
  const { method, id, owner, key } = request

  if (method === 'list' && has()) return { method }
  if (method === 'put' && has('record')) return { method, record: installRecord(request.record) }
  if (method === 'remove' && has('id') && clientPluginId(id)) return { method, id }
  if (isOwner(owner) && pluginStorageKey(key)) {
    if (method === 'get' && has('owner', 'key')) return { method, owner, key }
    if (method === 'set' && has('owner', 'key', 'value')) {
      return { method, owner, key, value: request.value }
    }
    if (
      method === 'set' &&
      has('owner', 'key', 'value', 'unbounded') &&
      request.unbounded === true
    ) {
      return { method, owner, key, value: request.value, unbounded: true }
    }
  }
  throw new Error('Invalid plugin storage request.')
}

/** Only the record's own shape is checked: the plugin platform reads the bundle. */
function installRecord(value: unknown): InstalledPluginRecord {
  if (
    !jsonObject(value) ||
    !onlyKeys(value, ['bundle', 'enabled']) ||
    !Object.hasOwn(value, 'bundle') ||
    typeof value.enabled !== 'boolean'
  ) {
    throw new Error('Invalid installed plugin record.')
  }
  return { bundle: value.bundle, enabled: value.enabled }
}

function isOwner(value: unknown): value is string {
  return clientPluginId(value) || WINDOW_OWNERS.some((owner) => owner === value)
}

/** A name under which an owner keeps a value. */
export function pluginStorageKey(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    /^[a-zA-Z0-9._-]{1,80}$/.test(value) &&
    !['__proto__', 'constructor', 'prototype'].includes(value)
  )
}
