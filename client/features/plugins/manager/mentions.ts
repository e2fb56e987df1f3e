/** What plugins offer a person who mentions something: records that may still lie elsewhere. */
import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { contentRecordKind } from '@zarvo/contracts/daemon'
import { errorMessage } from '@zarvo/modules/errors'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import { MENTION_SEARCH_LIMITS as LIMITS } from '@zarvo/plugin-sdk/manifest/agent-contributions'
import type { IconPath, PluginRecordType } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginInfo } from './entry.ts'
import type { PluginManager } from './manager.ts'

export interface MentionResult {
  title: string
  /** What the record is created of once it is chosen. */
  fields: JsonObject
  detail?: string
}

/** What one plugin found of one type of record. */
export interface MentionGroup {
  pluginId: string
  plugin: string
  type: string
  kind: string
  icon: IconPath
  titleField: string
  title: string
  results: MentionResult[]
  /** Why there are none. */
  notice?: string
}

/** The kinds whose last search is still to be answered, and was given up. */
const silent = new Set<string>()

/**
 * Asks all plugins at once. One that fails says so in its group, and one that never answers holds up the
 * others a single time.
 */
export async function searchMentions(
  manager: PluginManager,
  workId: string,
  typed: string,
): Promise<MentionGroup[]> {
  const query = typed.slice(0, LIMITS.query)
  const asked = manager.list().flatMap((plugin) => {
    const { main, contributes } = plugin.manifest
    if (!plugin.enabled || main === undefined) return []
    return (contributes.resources ?? []).flatMap((resource) =>
      resource.builtin === undefined && typeof resource.mention === 'object'
        ? [groupOf(manager, plugin, resource, { workId, query })]
        : [],
    )
  })
  return (await Promise.all(asked)).filter((group) => group !== undefined)
}

async function groupOf(
  manager: PluginManager,
  { manifest, core }: PluginInfo,
  { type, icon, title, titleField }: PluginRecordType,
  { workId, query }: { workId: string; query: string },
): Promise<MentionGroup | undefined> {
  const { id: pluginId, name: plugin } = manifest
  const kind = contentRecordKind(pluginId, type)
  const group = { pluginId, plugin, type, kind, icon, titleField, title }
  if (silent.has(kind)) return undefined
  try {
    const search = manager.activate(pluginId).then((run) => run.mentions(type, query, workId))
    const found = core ? await search : await inTime(search, kind)
    return found === null
      ? undefined
      : { ...group, results: mentionSearchResults(found, titleField, core) }
  } catch (failure) {
    const message = errorMessage(failure).slice(0, core ? undefined : 200)
    const isNamed = message.toLowerCase().includes(plugin.toLowerCase())
    return { ...group, results: [], notice: isNamed ? message : `${plugin}: ${message}` }
  }
}

/** Null for an answer that came too late to be shown. */
function inTime(search: Promise<unknown>, kind: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      silent.add(kind)
      resolve(null)
    }, LIMITS.wait)
    const answered = () => {
      clearTimeout(timer)
      silent.delete(kind)
    }
    search.finally(answered).then(resolve, reject)
  })
}

const oneLine = (text: unknown) =>
  typeof text === 'string' ? text.replace(/\s+/g, ' ').trim() : ''

/** The results that can be offered, each once. */
export function mentionSearchResults(
  value: unknown,
  titleField: string,
  isCore: boolean,
): MentionResult[] {
  if (!Array.isArray(value)) throw new Error('A mention search answers a list of results.')
  const results = new Map<string, MentionResult>()
  for (const found of value as unknown[]) {
    if (!isCore && results.size >= LIMITS.results) break
    if (!jsonObject(found) || !jsonObject(found.fields)) continue
    const title = oneLine(found.fields[titleField])
    const fields = copyOf(found.fields, isCore)
    if (!title || !fields) continue
    const detail = oneLine(found.detail).slice(0, isCore ? undefined : LIMITS.detail)
    const key = JSON.stringify(fields)
    if (!results.has(key)) results.set(key, { title, fields, ...(detail && { detail }) })
  }
  return [...results.values()]
}

function copyOf(fields: JsonObject, isCore: boolean): JsonObject | undefined {
  try {
    return jsonValue(fields, isCore ? Infinity : LIMITS.fieldsBytes) as JsonObject
  } catch {
    return undefined
  }
}
