/**
 * Which plugin draws a file or a web link that the window itself would only show plainly. Where several
 * plugins could, none does: the person would never know which one it is.
 */
import { relativeEntry } from '@zarvo/contracts/daemon/entry-paths'
import { pluginCardPath } from '@zarvo/contracts/daemon/primitives'
import { pluginCardMatches, pluginFileViewerMatches } from '@zarvo/plugin-sdk/manifest/file-matches'
import type {
  PluginCardRenderer,
  PluginContributions,
  PluginFileViewer,
  PluginWebLinkViewer,
} from '@zarvo/plugin-sdk/manifest/types'
import { inject } from 'vue'
import type { PluginInfo } from './manager/index.ts'
import { pluginManagerKey, usePlugins } from './manager/index.ts'

type Installed = readonly Pick<PluginInfo, 'manifest' | 'enabled' | 'core'>[]
type Of<Contribution> = Contribution & { pluginId: string }

/** The window's plugins; none where something is drawn without them. */
export function usePluginList(): () => Installed {
  const manager = inject(pluginManagerKey, undefined)
  const plugins = manager && usePlugins(manager).plugins
  return () => plugins?.value ?? []
}

function contributed<Contribution>(
  plugins: Installed,
  of: (contributes: PluginContributions) => readonly Contribution[] | undefined,
): Of<Contribution>[] {
  return plugins
    .filter(({ enabled }) => enabled)
    .flatMap(({ manifest: { id, contributes } }) =>
      (of(contributes) ?? []).map((contribution) => ({ ...contribution, pluginId: id })),
    )
}

const theOnly = <Candidate>(candidates: readonly Candidate[]): Candidate | undefined =>
  candidates.length === 1 ? candidates[0] : undefined

export function availablePluginCards(plugins: Installed): Of<PluginCardRenderer>[] {
  return contributed(plugins, ({ cards }) => cards)
}

function matchingPluginCard(
  cards: readonly Of<PluginCardRenderer>[],
  fileName: string,
  source: string,
): Of<PluginCardRenderer> | undefined {
  return theOnly(cards.filter((card) => pluginCardMatches(card, fileName, source)))
}

/** What previews a file of the open folder, and which file that is to the plugin. */
export function matchingFilePreview(
  cards: readonly Of<PluginCardRenderer>[],
  home: string,
  path: string,
  source: string,
) {
  const file = home && relativeEntry(path, home)
  if (!pluginCardPath(file)) return undefined
  const previews = cards.filter(({ filePreview }) => filePreview)
  const name = file.slice(file.lastIndexOf('/') + 1)
  const renderer = matchingPluginCard(previews, name, source)
  if (!renderer) return undefined
  const { pluginId, id } = renderer
  return { renderer, target: { kind: 'plugin', pluginId, renderer: id, file } }
}

export function matchingFileViewer(
  plugins: Installed,
  fileName: string,
): Of<PluginFileViewer> | undefined {
  const viewers = contributed(plugins, ({ fileViewers }) => fileViewers)
  return theOnly(viewers.filter((viewer) => pluginFileViewerMatches(viewer, fileName)))
}

/** The application's own browser, as long as it is on. */
export function webLinkViewer(plugins: Installed): Of<PluginWebLinkViewer> | undefined {
  const own = plugins.filter(({ core }) => core)
  return contributed(own, ({ webLinkViewers }) => webLinkViewers)[0]
}
