/** What the window knows of one installed plugin, and of each time that it runs. */
import { plainCopy } from '@zarvo/basics/json'
import { tell } from '@zarvo/basics/listeners'
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginRuntime } from '../runtime/types.ts'
import type { Broker } from './services.ts'

/**
 * `idle` is on and not running yet; `error` has stopped too often and waits for the person. Only the
 * window's own record: what is saved is whether a plugin is enabled.
 */
export type PluginStatus = 'disabled' | 'idle' | 'activating' | 'active' | 'error'

export interface PluginEntry {
  readonly bundle: PluginBundle
  /** As the plugin wrote it, in no other language. */
  readonly manifest: PluginManifest
  enabled: boolean
  status: PluginStatus
  /** Grows with each stop and replacement, so that open views know when to connect again. */
  revision: number
  /** Its newest lines, oldest first. */
  readonly logs: string[]
  session: PluginSession | undefined
}

/** One run of a plugin, from the attempt to start it until its stop. What it holds ends with it. */
export interface PluginSession {
  alive: boolean
  /** Shared by all who wait for this start. */
  ready: Promise<PluginRuntime>
  runtime?: PluginRuntime
  /** By the family of requests; opened by the first of them. */
  readonly brokers: Map<string, Broker | Promise<Broker>>
  /** Revoke what its views were given outside of their frames. */
  readonly viewResources: Set<() => void>
  /** The Ruzavures on whose records each dock and section shows. */
  readonly docks: Map<string, string[]>
  readonly sections: Map<string, string[]>
  /** By activity: how much is unread. */
  readonly badges: Map<string, number>
  /** When the person last ran a command of it. */
  askedAt: number
  /** When it brought something before the person's eyes, the last times. */
  shown: number[]
}

/** A plugin as the window shows it. */
export interface PluginInfo {
  /** In the interface language; to read only. */
  manifest: PluginManifest
  core: boolean
  enabled: boolean
  status: PluginStatus
  revision: number
  logs: string[]
  docks: Record<string, string[]>
  sections: Record<string, string[]>
  badges: Record<string, number>
}

/** `manifest` is in the interface language. */
export function pluginInfo(
  { enabled, status, revision, logs, session }: PluginEntry,
  manifest: PluginManifest,
  core: boolean,
): PluginInfo {
  return {
    manifest,
    core,
    enabled,
    status,
    revision,
    logs: [...logs],
    docks: plainCopy(Object.fromEntries(session?.docks ?? [])),
    sections: plainCopy(Object.fromEntries(session?.sections ?? [])),
    badges: Object.fromEntries(session?.badges ?? []),
  }
}

/** A view that the plugin declares. */
export function viewOf({ manifest }: PluginEntry, id: unknown): string {
  const view = manifest.contributes.views.find((each) => each.id === id)
  if (!view) throw new Error('Unknown plugin view.')
  return view.id
}

/** Stops what the run holds. What gives views something of the system's is revoked at once. */
export async function endSession(session: PluginSession): Promise<void> {
  session.alive = false
  for (const revoke of session.viewResources) tell(revoke)
  session.viewResources.clear()
  const brokers = [...session.brokers.values()].map(async (broker) => (await broker).dispose())
  await Promise.allSettled([session.runtime?.dispose(), ...brokers])
}
