/** The packages that the application offers. They are installed as any other from elsewhere. */
import type { PluginBundle } from '@zarvo/plugin-sdk/bundle'

/** In the order in which they came. Loaded with the first look at them. */
export async function communityPackages(): Promise<PluginBundle[]> {
  const [{ default: selectionInspector }, { midnightThemes }, { default: kubernetes }] =
    await Promise.all([
      import('@zarvo/plugins/selection-inspector'),
      import('./midnight.ts'),
      import('@zarvo/plugins/kubernetes'),
    ])
  return [selectionInspector, midnightThemes, kubernetes]
}
