/** The packages that the application offers. They are installed as any other from elsewhere. */
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'

/** In the order in which they came. Loaded with the first look at them. */
export async function communityPackages(): Promise<PluginBundle[]> {
  const [{ default: selectionInspector }, { default: kubernetes }, { midnightThemes }] =
    await Promise.all([
      import('@zarvo/plugins/selection-inspector'),
      import('@zarvo/plugins/kubernetes'),
      import('./midnight.ts'),
    ])
  return [selectionInspector, kubernetes, midnightThemes]
}
