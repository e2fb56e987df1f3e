/**
 * The names under which agents see the tools of plugins. Each plugin's tools live under a prefix made
 * from its id, so that no plugin can pass its tools off as another's or as the application's.
 */

import { isText } from '@zarvo/basics/text'

/** The prefixes of the application's core and of the plugins that ship with it. */
export const RESERVED_AGENT_TOOL_PREFIXES = [
  'docs',
  'tasks',
  'bases',
  'calendar',
  'zarvo',
  'browser',
] as const

/** The application's own plugins whose tools have a fixed prefix. */
export const BUILTIN_AGENT_TOOL_PREFIXES: ReadonlyMap<string, string> = new Map([
  ['zarvo.tasks', 'tasks'],
  ['zarvo.bases', 'bases'],
  ['zarvo.calendar', 'calendar'],
  ['zarvo.github', 'github'],
  ['zarvo.linear', 'linear'],
  ['zarvo.corvanex', 'corvanex'],
  ['zarvo.agent-browser', 'browser'],
])

/** Every control character save the line feed. */
const controls = /[\x00-\x09\x0b-\x1f\x7f]/

export function agentToolPrefix(pluginId: string): string {
  return BUILTIN_AGENT_TOOL_PREFIXES.get(pluginId) ?? pluginId.replace(/[.-]/g, '_')
}

/** A prefix that only begins with a reserved one could still shadow a tool of the application. */
export function reservedAgentToolPrefix(prefix: string): boolean {
  return RESERVED_AGENT_TOOL_PREFIXES.some(
    (reserved) => prefix === reserved || prefix.startsWith(`${reserved}_`),
  )
}

export function agentToolDescription(value: unknown): value is string {
  return isText(value, 1024, true) && !controls.test(value)
}
