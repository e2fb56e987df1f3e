/** What a plugin may do once it is on, in sentences for the person who turns it on. */
import {
  CONNECTION_SERVICES,
  type ConnectionServiceId,
} from '@zarvo/contracts/daemon/connection-services'
import { pluginAgentToolNames } from '@zarvo/plugin-sdk/manifest/agent-contributions'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { connectionAccess, type Permission } from '@zarvo/plugin-sdk/permissions'
import type { CatalogTexts } from './messages/index.ts'

/** Whether turning it on gives it more than the colours of the window. */
export function requestsAccess({ main, permissions, executables }: PluginManifest): boolean {
  // One permission is enough. A missing or empty executables list adds nothing, so a plugin with
  // only themes answers false.
  return main !== undefined || permissions.length > 0 || Boolean(executables?.length)
}

/** The manifest is in the interface language; what agents and programs are called stays as it is. */
export function pluginAccess(manifest: PluginManifest, { access: texts }: CatalogTexts): string[] {
  // Lists that a manifest may leave out default to empty, so the length tests below need no
  // guards.
  const { main, network = [], permissions, executables = [], contributes } = manifest
  const { themes = [], predicates = [], fileViewers = [], webLinkViewers = [] } = contributes
  const has = (permission: Permission) => permissions.includes(permission)
  // Gives a list of one sentence or none, ready to spread. The sentence is a function so that its
  // text is built only when the condition holds.
  const say = (holds: boolean, sentence: () => string) => (holds ? [sentence()] : [])
  // Having no main decides first: without code to run, the network doesn't matter. With a main, a
  // non-empty network list picks the bundled text and an empty one the offline text.
  const runtime =
    main === undefined ? texts.themesOnly : network.length > 0 ? texts.bundled : texts.offline
  const sources = network.map((source) =>
    source.endsWith(':') ? texts.anyServer(source.slice(0, -1)) : source,
  )
  // Commands without a shortcut have nothing to show in this sentence.
  const bound = contributes.commands.filter(({ keybinding }) => keybinding !== undefined)
  // 'Mod+K' on a command titled Find shows as 'Find (Ctrl/⌘+K)'. The empty default is never shown,
  // since bound holds only commands with a keybinding.
  const shortcuts = bound.map(
    ({ title, keybinding = '' }) => `${title} (${keybinding.replace('Mod', 'Ctrl/⌘')})`,
  )
  // The order here is the order of reading. The API sentence comes first for each plugin, and the
  // tests rely on that when they look at index 1 for what follows. Write permissions for relations
  // and comments get no sentence of their own but lengthen the one about reading.
  return [
    texts.api(permissions.join(', '), runtime),
    ...say(network.length > 0, () => texts.network(sources.join(', '))),
    ...say(executables.length > 0, () => texts.executables(executables.join(', '))),
    ...contentAccess(manifest, texts),
    ...connections(permissions, texts),
    ...say(fileViewers.length > 0, () =>
      texts.fileViewers(
        fileViewers.flatMap(({ extensions }) => extensions.map((name) => `.${name}`)).join(', '),
      ),
    ),
    ...say(has('calendar:sync'), () => texts.calendarSync),
    ...say(has('search'), () => texts.search),
    ...say(has('bases'), () => texts.bases),
    ...say(has('agents:web'), () => texts.agentsWeb),
    ...say(has('commands'), () => texts.commands),
    ...say(shortcuts.length > 0, () => texts.keybindings(shortcuts.join(', '))),
    ...say(has('relations:read'), () => texts.relations(has('relations:write'))),
    ...say(has('comments:read'), () => texts.comments(has('comments:write'))),
    ...say(predicates.length > 0, () =>
      texts.predicates(
        predicates.map(({ label, inverseLabel }) => `${label} / ${inverseLabel}`).join(', '),
      ),
    ),
    ...say(has('works:read'), () => texts.works),
    ...say(webLinkViewers.length > 0 || has('web-links'), () =>
      texts.webLinks(webLinkViewers.length > 0, has('web-links')),
    ),
    ...say(has('web-links:preview'), () => texts.webLinkPreviews),
    ...say(has('person:name'), () => texts.personName),
    ...say(has('dictation'), () => texts.dictation),
    ...say(has('agent-browsers'), () => texts.agentBrowsers),
    ...say(has('browser'), () => texts.browser),
    ...themes.flatMap(({ title, agentThemes = {} }) =>
      say(Object.keys(agentThemes).length > 0, () =>
        texts.agentThemes(title, Object.keys(agentThemes).join(', ')),
      ),
    ),
  ]
}

/** Its own records, and what agents can do with them and beyond. */
function contentAccess(manifest: PluginManifest, texts: CatalogTexts['access']): string[] {
  const { resources = [], agentTools = [] } = manifest.contributes
  // Only resources without builtin count as the plugin's own. flatMap is used like a filter that
  // also narrows the type of what it keeps.
  const types = resources.flatMap((resource) => (resource.builtin === undefined ? [resource] : []))
  // A subset of types: a type whose mention is an object is named both in the content sentence and
  // in the mention sentence.
  const searched = types.filter(({ mention }) => typeof mention === 'object')
  const titles = (list: typeof types) => list.map(({ title }) => title).join(', ')
  // Names come out in the form agents see: the test's tool 'sum' shows as 'acme_notes_sum'.
  const tools = pluginAgentToolNames(manifest)
  // Either side is enough: a type that agents may write, or a single tool with write access.
  const writes =
    types.some(({ agents }) => agents?.write) || agentTools.some(({ access }) => access === 'write')
  // The pieces are joined without a separator, so the full stop must stay after the optional write
  // clause, and the later sentences bring their own leading space. A plugin without tools drops
  // the whole result below.
  const about = [
    texts.tools(tools.join(', ')),
    writes ? texts.toolsWrite : '',
    '.',
    agentTools.some(({ handler }) => !handler.startsWith('builtin:')) ? texts.toolsCustom : '',
    agentTools.some(({ access }) => access === 'execute') ? texts.toolsExecute : '',
    manifest.permissions.includes('docs:read') ? texts.toolsDocs : '',
  ]
  return [
    ...(types.length > 0 ? [texts.content(titles(types))] : []),
    ...(searched.length > 0 ? [texts.mentionSearch(titles(searched))] : []),
    ...(tools.length > 0 ? [about.join('')] : []),
  ]
}

/**
 * Goes through the known services rather than the permissions, so the sentences keep one order
 * however the manifest lists its permissions.
 */
function connections(permissions: Permission[], texts: CatalogTexts['access']): string[] {
  return (Object.keys(CONNECTION_SERVICES) as ConnectionServiceId[]).flatMap((id) => {
    // A service without any level granted gets no sentence.
    const levels = connectionAccess(permissions, id)
    if (levels.length === 0) return []
    const { title } = CONNECTION_SERVICES[id]
    const writes = levels.includes('write')
    // Levels read and api give the API clause with '(reads only)'; adding write removes that and
    // changes 'reads' to 'reads and changes'.
    const api = levels.includes('api') ? texts.connectionApi(title, writes) : ''
    return [texts.connection(title, writes, api)]
  })
}
