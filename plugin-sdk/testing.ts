/** Plugins for tests, as their authors would send them. */

export const ICON = { path: 'M4 4h16v16H4z' }

/** A manifest with a script and nothing else. */
export function manifestOf(change: object = {}, contributes: object = {}) {
  return {
    id: 'acme.notes',
    name: 'Notes',
    version: '1.0.0',
    apiVersion: 1,
    runtime: 'client',
    main: 'main.js',
    permissions: [] as string[],
    contributes: { commands: [], views: [], ...contributes },
    ...change,
  }
}

export const MIDNIGHT = {
  id: 'midnight',
  title: 'Midnight',
  colorScheme: 'dark',
  tokens: { '--ed-background': '#101014', '--ed-foreground': '#f2f2f5' },
}

/** A plugin of nothing but themes. */
export function themeBundle(id = 'acme.themes', themes: object[] = [MIDNIGHT]) {
  const { main: _, ...manifest } = manifestOf({ id, name: 'Night themes' }, { themes })
  return { manifest, files: {} }
}
