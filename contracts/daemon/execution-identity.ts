/** How the things that run in an execution environment are named, and where its agents live. */

import { contentId } from './content/identity.ts'

/** The id of an agent session or a terminal in the registry has the form of every item's id. */
export const executionId = contentId

/**
 * What an environment's sessions and terminals are bound to. They belong to no Desk, and every folder
 * they use shares this one binding.
 */
export const ENVIRONMENT_WORK_ID = 'agents'

/**
 * The folder where new sessions and terminals start when none is chosen, beside the Desks' folders.
 * `root` is a path of the server, whose system may be another than this one.
 */
export function agentsFolder(root: string): string {
  const separator = /^(?:[A-Za-z]:\\|\\\\)/.test(root) ? '\\' : '/'
  return root.replace(/[\\/]+$/, '') + separator + 'agents'
}

/** Whether a text names the stream of a writing run; the caller chooses it. */
export function agentWriteId(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{32}$/.test(value)
}
