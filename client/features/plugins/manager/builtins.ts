/** Registers the plugins that ship with the application. */
import { Queue } from '@zarvo/basics/queue'
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'
import { BUILTINS, type PluginManager } from './manager.ts'
import type { DaemonPluginStorage } from './storage.ts'

export interface BuiltinPlugin {
  id: string
  /** Gives what the build made of it; without it the plugin is still to come. */
  load?: () => Promise<{ default: PluginBundle }>
  /** Off until the person turns it on. */
  startsOff?: boolean
}

/**
 * The registration of these plugins in their order, to be called after each reading of the storage: what
 * failed before is tried again then, and what is registered is left alone.
 */
export function registrationOf(
  builtins: readonly BuiltinPlugin[],
  manager: PluginManager,
  storage: DaemonPluginStorage,
): () => Promise<void> {
  const missing = new Set(builtins.filter(({ load }) => load !== undefined))
  const queue = new Queue()

  async function register({ load, startsOff = false }: BuiltinPlugin): Promise<void> {
    const bundle = (await load?.())?.default
    if (bundle) await manager.registerBuiltin(bundle, { enabled: !startsOff })
  }

  return () =>
    queue.run(async () => {
      const failures: unknown[] = []
      for (const { id, load } of missing) {
        // All of them at once: the registrations then wait for none of this.
        load?.().catch(() => undefined)
        if (!manager.info(id)) storage.get(BUILTINS, id).catch(() => undefined)
      }
      for (const builtin of missing) {
        try {
          await register(builtin)
          missing.delete(builtin)
        } catch (failure) {
          failures.push(failure)
        }
      }
      if (failures.length > 0) throw failures[0]
    })
}
