/** The names of what plugins contribute, and the cards that they draw for files of a project. */

import { fieldsOf } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { clientPluginId } from './bridge.ts'
import { PLUGIN_WORD } from './content/identity.ts'

/** A file of the person's project, drawn by one of a plugin's renderers. */
export interface PluginCard {
  kind: 'plugin'
  pluginId: string
  renderer: string
  /** The file's path within the project. */
  file: string
  /** A folder of the project that holds the file. */
  root?: string
}

const contributionForm = new RegExp(`^${PLUGIN_WORD}$`)

/** A plugin is named the same wherever it appears. */
export const pluginIdentity = clientPluginId

export function contributionIdentity(value: unknown): value is string {
  return typeof value === 'string' && contributionForm.test(value)
}

/** Whether a path stays within its project and out of its version control. */
export function pluginCardPath(value: unknown, most = 500): value is string {
  return (
    hasUnits(value, 1, most) &&
    !/[\\:\x00-\x1f\x7f]/.test(value) &&
    !value.split('/').some((part) => ['', '.', '..', '.git'].includes(part.toLowerCase()))
  )
}

export function parsePluginCard(value: unknown): PluginCard {
  const { kind, pluginId, renderer, file, root } = fieldsOf(value)
  if (
    kind !== 'plugin' ||
    !pluginIdentity(pluginId) ||
    !contributionIdentity(renderer) ||
    !pluginCardPath(file) ||
    !isRootOf(root, file)
  ) {
    throw new Error(
      'Plugin cards require valid plugin/renderer IDs and a project-relative file inside their root.',
    )
  }
  return { kind, pluginId, renderer, file, ...(root !== undefined && { root }) }
}

function isRootOf(root: unknown, file: string): root is string | undefined {
  if (root === undefined || root === '') return true
  return pluginCardPath(root) && file.startsWith(`${root}/`)
}
