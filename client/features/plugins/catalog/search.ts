import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'

type Named = Pick<PluginManifest, 'id' | 'name' | 'description'>

/** Whether what a person typed stands in a plugin's name, its description or its id. */
export function matches({ name, description = '', id }: Named, typed: string): boolean {
  return `${name} ${description} ${id}`
    .toLocaleLowerCase()
    .includes(typed.trim().toLocaleLowerCase())
}
