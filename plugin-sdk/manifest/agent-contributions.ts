/**
 * The record types that a plugin owns and the tools that it gives to agents. The platform makes tools of
 * its own for the records, so the names that agents see are checked together.
 */
import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import {
  agentToolDescription,
  agentToolPrefix,
  BUILTIN_AGENT_TOOL_PREFIXES,
  reservedAgentToolPrefix,
} from '@zarvo/contracts/daemon/agent-tools'
import { parseSchema, type Schema } from '@zarvo/contracts/daemon/extensions'
import type { Permission } from '../permissions.ts'
import { checkFamily, checkIcon, ensure, keys, localId, pluginPath, titled } from './rules.ts'
import { surfacesOf } from './surfaces.ts'
import type { PluginManifest } from './types.ts'

/** The bounds of one search for what a person can mention, over the record types of all plugins. */
export const MENTION_SEARCH_LIMITS = {
  /** Units of the text that is searched for. */
  query: 200,
  results: 8,
  detail: 120,
  fieldsBytes: 4096,
  /** Milliseconds. */
  wait: 5000,
} as const

const TOOL_NAME_LENGTH = 64

/** How a record's Markdown names a field. */
const PLACEHOLDER = '{{field}}'

const form = (pattern: RegExp) => (value: unknown) =>
  typeof value === 'string' && pattern.test(value)

export function agentContributions(
  id: string,
  contributes: JsonObject,
  permissions: readonly Permission[],
): void {
  const { resources, agentTools } = contributes
  ensure(
    !permissions.includes('docs:read') || agentTools !== undefined,
    'docs:read is granted to agent tool handlers; declare agentTools to use it.',
  )
  if (resources !== undefined) checkResources(contributes)
  if (agentTools !== undefined) checkAgentTools(agentTools)
  if (resources === undefined && agentTools === undefined) return

  const prefix = agentToolPrefix(id)
  ensure(
    !reservedAgentToolPrefix(prefix) || BUILTIN_AGENT_TOOL_PREFIXES.has(id),
    `Plugin ${id} cannot contribute agent tools: its tool prefix ${prefix} is reserved.`,
  )
  const names = pluginAgentToolNames({
    id,
    contributes: contributes as Pick<PluginManifest['contributes'], 'resources' | 'agentTools'>,
  })
  ensure(
    names.every((name) => name.length <= TOOL_NAME_LENGTH),
    'Agent tool names are at most 64 characters, including the plugin prefix.',
  )
  ensure(
    new Set(names).size === names.length,
    'A custom agent tool collides with a generated record tool.',
  )
}

/** The names under which agents see what a plugin gives them: the tools for its records come first. */
export function pluginAgentToolNames({
  id,
  contributes: { resources = [], agentTools = [] },
}: {
  id: string
  contributes: Pick<PluginManifest['contributes'], 'resources' | 'agentTools'>
}): string[] {
  const prefix = agentToolPrefix(id)
  const generated = resources.flatMap((resource) => {
    if (resource.builtin !== undefined) return []
    const base = `${prefix}_${resource.type.replaceAll('-', '_')}`
    return [
      ...(resource.agents?.read ? [`${base}_list`, `${base}_read`, `${base}_search`] : []),
      ...(resource.agents?.write ? [`${base}_write`] : []),
    ]
  })
  return [...generated, ...agentTools.map(({ name }) => `${prefix}_${name}`)]
}

function checkResources(contributes: JsonObject): void {
  const { isDocked } = surfacesOf(contributes)
  checkFamily(
    contributes.resources,
    {
      least: 1,
      most: 8,
      count: 'A plugin declares up to eight resource types.',
      id: 'type',
      idForm: form(/^[a-z][a-z0-9-]{0,31}$/),
      needs: titled(40),
      invalid: 'Resource types need unique lowercase IDs and titles.',
      keys: [
        'type',
        'title',
        'icon',
        'schema',
        'titleField',
        'searchFields',
        'mention',
        'view',
        'agents',
        'markdown',
        'builtin',
      ],
    },
    (resource) => {
      const { view, icon, mention, builtin } = resource
      ensure(
        view === undefined || isDocked(view),
        'A resource type opens in a declared docked view.',
      )
      checkIcon(icon, 'Resource types require an outline SVG path icon.')
      const searches = jsonObject(mention)
      ensure(
        mention === undefined ||
          typeof mention === 'boolean' ||
          (searches && mention.search === true && Object.keys(mention).length === 1),
        'mention must be true, false or { "search": true }.',
      )
      if (builtin === undefined) return checkRecordType(resource)
      const { schema, titleField, searchFields, agents, markdown } = resource
      ensure(
        localId(builtin) &&
          [schema, titleField, searchFields, agents, markdown].every((part) => part === undefined),
        'Built-in resource types declare only their type, title, icon, mention and view.',
      )
      ensure(!searches, "Only a plugin's own record types search for mentions.")
    },
  )
}

function checkRecordType(resource: JsonObject): void {
  const { titleField, searchFields, agents, markdown } = resource
  const { properties = {}, required = [] } = parseSchema(resource.schema)
  const field = (name: unknown): Schema | undefined =>
    typeof name === 'string' && Object.hasOwn(properties, name) ? properties[name] : undefined

  const title = field(titleField)
  ensure(
    title?.type === 'string' &&
      title.format !== 'rich-text' &&
      required.some((name) => name === titleField),
    'titleField names a required plain text property.',
  )
  ensure(
    searchFields === undefined ||
      (Array.isArray(searchFields) &&
        searchFields.length <= 16 &&
        searchFields.every((name) => field(name)?.type === 'string')),
    'searchFields name up to sixteen text properties.',
  )
  if (agents !== undefined) {
    ensure(jsonObject(agents), 'Invalid agent access.')
    const { read, write } = keys(agents, ['read', 'write'])
    ensure(
      [read, write].every((access) => isOneOf([undefined, true, false], access)) &&
        (!write || read === true),
      'Agent write access requires read access.',
    )
  }
  ensure(
    markdown === undefined ||
      (isText(markdown, 8000) &&
        [...markdown.matchAll(/\{\{([^{}]*)\}\}/g)].every(([, name = '']) => field(name.trim()))),
    `Markdown templates insert declared fields as ${PLACEHOLDER}, up to 8,000 characters.`,
  )
}

function checkAgentTools(agentTools: unknown): void {
  const builtinHandler = form(/^builtin:[a-z][a-z0-9.-]{0,63}$/)
  checkFamily(
    agentTools,
    {
      least: 1,
      most: 16,
      count: 'A plugin declares up to sixteen agent tools.',
      id: 'name',
      idForm: form(/^[a-z][a-z0-9_]{0,39}$/),
      invalid: 'Agent tools need unique lowercase names.',
      keys: ['name', 'description', 'access', 'inputSchema', 'handler'],
    },
    ({ description, access, inputSchema, handler }) => {
      ensure(
        agentToolDescription(description),
        'Agent tool descriptions are plain text up to 1,024 characters.',
      )
      ensure(
        isOneOf(['read', 'write', 'execute'], access),
        'Agent tools declare read, write or execute access.',
      )
      parseSchema(inputSchema)
      ensure(
        builtinHandler(handler) || pluginPath(handler, '.js'),
        'Agent tool handlers are bundled .js files or built-in handlers.',
      )
      ensure(
        access !== 'execute' || builtinHandler(handler),
        'Only built-in handlers declare execute access.',
      )
    },
  )
}

/** Whether agents would take the tools of one plugin for those of another. */
export function pluginsShareTools(one: PluginManifest, other: PluginManifest): boolean {
  const isContributing = ({ contributes: { resources, agentTools } }: PluginManifest) =>
    Boolean(resources ?? agentTools)
  if (one.id === other.id || !isContributing(one) || !isContributing(other)) return false
  const names = pluginAgentToolNames(one)
  return (
    agentToolPrefix(one.id) === agentToolPrefix(other.id) ||
    pluginAgentToolNames(other).some((name) => names.includes(name))
  )
}
