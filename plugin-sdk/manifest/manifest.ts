/**
 * The one gate that every manifest passes before anything of the application reads it. The order of the
 * checks decides what an author hears first.
 */
import { type JsonObject, jsonObject, plainCopy } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { pluginIdentity } from '@zarvo/contracts/daemon/primitives'
import {
  BUNDLED_PERMISSIONS,
  connectionWithoutRead,
  networkOrigin,
  type Permission,
  PERMISSIONS,
} from '../permissions.ts'
import { agentContributions } from './agent-contributions.ts'
import { checkContributions, checkDialogPlaces } from './contributions.ts'
import { validateManifestL10n } from './localization.ts'
import { ensure, keys, plainText, pluginPath, uniqueTexts } from './rules.ts'
import type { PluginManifest } from './types.ts'

/** A plugin that may change something must also be allowed to see it. */
const EXTENSIONS = [
  ['relations:write', 'relations:read', 'relations:write extends relations:read; declare it too.'],
  ['comments:write', 'comments:read', 'comments:write extends comments:read; declare it too.'],
  ['agents:web', 'agents', 'agents:web extends agents; declare it too.'],
] as const satisfies [Permission, Permission, string][]

/** A copy of the manifest. Fails with a sentence for its author. */
export function validateManifest(input: unknown): PluginManifest {
  // Renaming runs before the object check, so it has to let through input of every kind, which the
  // next line then refuses with its sentence.
  const manifest = withPresentPermissions(input)
  ensure(jsonObject(manifest), 'Expected a plugin manifest.')
  keys(manifest, [
    'id',
    'name',
    'version',
    'apiVersion',
    'runtime',
    'main',
    'description',
    'permissions',
    'executables',
    'network',
    'contributes',
    'l10n',
  ])
  checkIdentity(manifest)
  const { id, permissions, contributes } = manifest
  // Renaming comes first, so a list with both workspace:read and daemon:folder:read holds the same
  // name twice by now and is refused as a duplicate. From here on the list is typed, and the
  // checks below may search it by name.
  ensure(arePermissions(permissions), 'Unsupported or duplicate plugin permission.')
  checkReach(manifest, permissions)
  ensure(jsonObject(contributes), 'Declare commands and views in contributes.')
  keys(contributes, [
    'commands',
    'views',
    'activities',
    'settings',
    'viewTypes',
    'homeSections',
    'themes',
    'cards',
    'fileViewers',
    'webLinkViewers',
    'resources',
    'agentTools',
    'predicates',
    'noteDocks',
    'noteSections',
    'menus',
  ])
  // Each rule looks only at whether names are present, so their order in the list is free. With
  // relations:write alone the first rule fails; with relations:read anywhere beside it, it passes.
  for (const [permission, base, sentence] of EXTENSIONS) {
    ensure(!permissions.includes(permission) || permissions.includes(base), sentence)
  }
  checkContributions(contributes, permissions)
  agentContributions(id as string, contributes, permissions)
  checkDialogPlaces(contributes)
  ensure(
    manifest.main !== undefined || isThemesOnly(contributes, permissions),
    'Only theme-only plugins without permissions may omit main.',
  )
  // The cast checks nothing at runtime. It stands after the checks above because the translations
  // are validated against the typed manifest.
  const checked = manifest as unknown as PluginManifest
  validateManifestL10n(checked, manifest.l10n)
  // Until here contributes and the lists in it are still the caller's own objects, since the
  // renaming spreads only the top level.
  return plainCopy(checked)
}

/** One permission had another name, which manifests in the world still have. */
function withPresentPermissions(input: unknown): unknown {
  // Returned as it came, so that the checks in validateManifest refuse it in their own order and
  // words.
  if (!jsonObject(input) || !Array.isArray(input.permissions)) return input
  const permissions = input.permissions.map((name: unknown) =>
    name === 'workspace:read' ? 'daemon:folder:read' : name,
  )
  // A new object leaves the caller's input as it was, and carries unknown fields along so that the
  // key check still sees them.
  return { ...input, permissions }
}

function checkIdentity(manifest: JsonObject): void {
  const { id, name, version, apiVersion, runtime, main, description } = manifest
  // The order matters for version: plainText proves it a string before the pattern reads it. 1.2.3
  // and 1.2.3-beta.1 pass; 1.2, v1.2.3 and 1.2.3+5 do not.
  ensure(
    pluginIdentity(id) &&
      plainText(name) &&
      plainText(version, 64) &&
      /^\d+\.\d+\.\d+(?:-[A-Za-z0-9.-]+)?$/.test(version) &&
      apiVersion === 1 &&
      runtime === 'client' &&
      (main === undefined || pluginPath(main, '.js')) &&
      (description === undefined || plainText(description, 500)),
    'Invalid plugin identity, entry point, or unsupported API/runtime. V1 supports client plugins.',
  )
}

/**
 * The array test must come first, because reading the length of a missing value would throw a
 * TypeError instead of giving the author a sentence. An empty list passes; two times agents gives
 * a set of one against a length of two and fails.
 */
const arePermissions = (value: unknown): value is Permission[] =>
  Array.isArray(value) &&
  new Set(value).size === value.length &&
  value.every((name) => isOneOf(PERMISSIONS, name))

/** What it may reach outside of the window: programs, servers and the person's connections. */
function checkReach({ executables, network }: JsonObject, permissions: Permission[]): void {
  // The permission and the list need each other: with process the list must have at least one
  // name, and without it even an empty list is refused.
  if (permissions.includes('process')) {
    // One leading letter or digit and up to 63 more characters, so 64 at most. A slash never
    // matches, which leaves names such as git but no paths such as bin/tool.
    const isProgram = (name: unknown) =>
      typeof name === 'string' && /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/.test(name)
    ensure(
      uniqueTexts(executables, 8, isProgram),
      'Process access requires up to eight unique PATH executable names.',
    )
  } else {
    ensure(executables === undefined, 'Executable declarations require process access.')
  }
  // Leaving network out is fine, but an empty list fails, since uniqueTexts wants at least one
  // entry.
  ensure(
    network === undefined || uniqueTexts(network, 4, networkOrigin),
    'network lists up to four unique https: or wss: origins, such as https://api.example.com, or the schemes https: and wss:.',
  )
  // Only the first service without read is named; an author who forgot it for two hears of the
  // second after mending the first.
  const service = connectionWithoutRead(permissions)
  ensure(
    service === undefined,
    `connection:${service}:write and :api extend connection:${service}:read; declare it too.`,
  )
}

function isThemesOnly(contributes: JsonObject, permissions: Permission[]): boolean {
  const { commands, views, themes, resources, agentTools, predicates } = contributes
  // False for a missing list too, so commands and views must be present and empty, while themes
  // needs its own test for undefined below.
  const isEmpty = (list: unknown) => Array.isArray(list) && list.length === 0
  return (
    [permissions, commands, views].every(isEmpty) &&
    [resources, agentTools, predicates].every((family) => family === undefined) &&
    themes !== undefined &&
    !isEmpty(themes)
  )
}

/** Whether it holds a permission or reaches servers as only the application's own plugins may. */
export function pluginUsesBundledAccess({ network, permissions }: PluginManifest): boolean {
  // An empty or missing network does not count. Connection permissions are not among the bundled
  // ones, so they do not count either.
  return Boolean(network?.length) || permissions.some((name) => isOneOf(BUNDLED_PERMISSIONS, name))
}

/** Whether it adds what stands everywhere in the window, or shows or runs what is the application's. */
export function pluginUsesBuiltins({ contributes }: PluginManifest): boolean {
  const { commands, resources, agentTools, noteDocks, noteSections, webLinkViewers } = contributes
  // One match is enough. Families that are missing or empty count as nothing, and a command counts
  // only through its keybinding.
  return (
    Boolean(resources?.some(({ builtin }) => builtin !== undefined)) ||
    Boolean(agentTools?.some(({ handler }) => handler.startsWith('builtin:'))) ||
    commands.some(({ keybinding }) => keybinding !== undefined) ||
    [noteDocks, noteSections, webLinkViewers].some((family) => Boolean(family?.length))
  )
}
