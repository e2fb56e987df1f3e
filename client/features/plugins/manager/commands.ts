/** The commands of the window and of all its plugins, for the plugin that lists and runs them. */
import { hasUnits } from '@zarvo/basics/text'
import type { PluginManager } from './manager.ts'
import type { PluginServices } from './services.ts'

/** One line of the command palette. Running it takes its id. */
export interface PaletteEntry {
  /**
   * `zarvo:` and the id for the window's own commands, `acme.notes:go` for a command of a plugin,
   * `acme.notes@list` for an activity. `run` takes the same three forms apart again.
   */
  id: string
  kind: 'command' | 'activity'
  title: string
  /** Whose it is. */
  source: string
  keybinding?: string
  keywords?: string
}

const OWN = 'zarvo:'

/**
 * What `given` means depends on the method: the name of a menu for `commands.menu`, the id of an
 * entry for `commands.execute`. A list needs neither.
 */
export async function answerCommandRequest(
  manager: PluginManager,
  core: PluginServices['coreCommands'],
  method: string,
  [given, argument]: unknown[],
): Promise<unknown> {
  if (method === 'commands.list') return [...ownEntries(core), ...pluginEntries(manager)]
  if (method === 'commands.menu') {
    if (given !== 'event') throw new Error('Unknown menu.')
    return menuEntries(manager)
  }
  if (method !== 'commands.execute') throw new Error('Unknown command request.')
  if (!hasUnits(given, 0, 200)) throw new Error('Choose a command.')
  await run(manager, core, given, argument)
  return null
}

const ownEntries = (core: PluginServices['coreCommands']): PaletteEntry[] =>
  (core?.list() ?? []).map(({ id, ...command }) => ({
    ...command,
    id: OWN + id,
    kind: 'command',
    source: 'Zarvo',
  }))

const enabledPlugins = (manager: PluginManager) => manager.list().filter(({ enabled }) => enabled)

function pluginEntries(manager: PluginManager): PaletteEntry[] {
  return enabledPlugins(manager).flatMap(({ manifest }) => {
    const { id: pluginId, name: source, contributes } = manifest
    const { commands, activities = [] } = contributes
    return [
      ...commands.map(({ id, ...command }): PaletteEntry => ({
        ...command,
        id: `${pluginId}:${id}`,
        kind: 'command',
        source,
      })),
      ...activities.map(({ id, title }): PaletteEntry => ({
        id: `${pluginId}@${id}`,
        kind: 'activity',
        title,
        source,
      })),
    ]
  })
}

/**
 * The ids have the form of the palette's commands, so that a chosen menu entry goes through
 * `commands.execute` as well.
 */
function menuEntries(manager: PluginManager) {
  return enabledPlugins(manager).flatMap(({ manifest }) =>
    (manifest.contributes.menus ?? []).map(({ command, title, icon }) => ({
      id: `${manifest.id}:${command}`,
      title,
      ...(icon !== undefined && { icon }),
      source: manifest.name,
    })),
  )
}

async function run(
  manager: PluginManager,
  core: PluginServices['coreCommands'],
  id: string,
  argument: unknown,
): Promise<void> {
  // An own id that is not listed falls through, and is then looked up with `zarvo` as the id of a
  // plugin.
  if (id.startsWith(OWN)) {
    const command = core?.list().find((listed) => OWN + listed.id === id)
    if (command) return void (await core?.run(command.id))
  }
  // The first `@` or `:` splits the id: `acme.notes@list` gives `acme.notes`, `@` and `list`.
  // Without a match the plugin's id is empty and the sign undefined.
  const [, pluginId = '', sign, name = ''] = /^([^@:]+)([@:])(.*)$/s.exec(id) ?? []
  const plugin = manager.info(pluginId)
  // Whether the plugin declares the command is left to `execute`, which throws if it doesn't.
  if (plugin?.enabled && sign === ':') return manager.execute(pluginId, name, argument)
  // Only activities of a plugin that is on get past the next check; a command of one that is off
  // ends there too.
  const activity = plugin?.manifest.contributes.activities?.find((each) => each.id === name)
  if (!plugin?.enabled || !activity) throw new Error('Unknown command.')
  await manager.openView(pluginId, activity.view)
}
