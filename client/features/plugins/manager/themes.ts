/** The themes of the plugins that are on, and the one that the person chose among them. */
import { plainCopy } from '@zarvo/basics/json'
import type { AgentThemes } from '@zarvo/contracts/daemon/agent-themes'
import type { PluginManifest, PluginTheme } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginServices } from './services.ts'
import type { DaemonPluginStorage } from './storage.ts'

const KEPT = ['@zarvo/appearance', 'theme'] as const

/** The window's own look. */
export const DEFAULT_THEME = 'default'

/** A theme that can be chosen, in the interface language. */
export interface ThemeChoice {
  id: string
  plugin: string
  title: string
}

export class PluginThemes {
  readonly #storage: DaemonPluginStorage
  readonly #apply: PluginServices['applyTheme']
  readonly #enabled: () => readonly PluginManifest[]
  #chosen = DEFAULT_THEME
  #applied: PluginTheme | undefined

  /** `enabled` gives the manifests of the plugins that are on. */
  constructor(
    storage: DaemonPluginStorage,
    apply: PluginServices['applyTheme'],
    enabled: () => readonly PluginManifest[],
  ) {
    this.#storage = storage
    this.#apply = apply
    this.#enabled = enabled
  }

  list(localized: (manifest: PluginManifest) => PluginManifest): ThemeChoice[] {
    return this.#enabled().flatMap((manifest) => {
      const { id, name: plugin, contributes } = localized(manifest)
      return (contributes.themes ?? []).map((theme) => {
        return { id: themeId(id, theme), plugin, title: theme.title }
      })
    })
  }

  /** The one that shows: what was chosen, as long as its plugin is on. */
  get id(): string {
    return this.has(this.#chosen) ? this.#chosen : DEFAULT_THEME
  }

  get colorScheme(): PluginTheme['colorScheme'] {
    return this.#applied?.colorScheme ?? 'light'
  }

  has(id: string): boolean {
    return id === DEFAULT_THEME || this.#find(id) !== undefined
  }

  /** Takes over what was chosen last, also in another window. */
  async read(): Promise<void> {
    const kept = await this.#storage.get(...KEPT)
    this.#chosen = typeof kept === 'string' ? kept : DEFAULT_THEME
  }

  async choose(id: string): Promise<void> {
    await this.#storage.set(...KEPT, id)
    this.#chosen = id
  }

  /** Applies the theme that is to show by now, or the window's own look once plugins have none. */
  update(isOver: boolean): void {
    const theme = isOver ? undefined : this.#find(this.#chosen)
    if (theme === this.#applied) return
    this.#applied = theme
    this.#apply(theme && plainCopy(theme))
  }

  /** How the command-line tools of agents look under the theme that shows. */
  forAgents(): AgentThemes | undefined {
    const { agentThemes, colorScheme } = this.#applied ?? {}
    if (!agentThemes) return undefined
    const { opencode, ...others } = plainCopy(agentThemes)
    return { ...others, ...(opencode && { opencode: { mode: colorScheme, ...opencode } }) }
  }

  #find(id: string): PluginTheme | undefined {
    for (const { id: pluginId, contributes } of this.#enabled()) {
      const found = contributes.themes?.find((theme) => themeId(pluginId, theme) === id)
      if (found) return found
    }
    return undefined
  }
}

const themeId = (pluginId: string, theme: PluginTheme) => `${pluginId}:${theme.id}`
