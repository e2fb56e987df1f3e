/** A plugin as it travels and is kept: its manifest, and the text of every file that this names. */
import { canonical, fieldsOf, jsonObject } from '@zarvo/basics/json'
import { isLonger } from './json-value.ts'
import { validateManifest } from './manifest/manifest.ts'
import { ensure, keys } from './manifest/rules.ts'
import type { PluginManifest } from './manifest/types.ts'

const MAX_BYTES = 4 * 1024 * 1024

export interface PluginBundle {
  manifest: PluginManifest
  /** Texts by path. Nothing else of a bundle can be loaded, so pages carry their pictures inline. */
  files: Record<string, string>
}

/** A copy of the bundle. Fails with a sentence for its author. */
export function validateBundle(value: unknown): PluginBundle {
  ensure(
    jsonObject(value) && jsonObject(value.files),
    'Expected a plugin bundle with manifest and files.',
  )
  keys(value, ['manifest', 'files'])
  const manifest = validateManifest(value.manifest)
  const paths = declaredPaths(manifest)
  const given = value.files
  ensure(
    Object.keys(given).length === paths.size,
    'Bundle only the declared entry and view files; inline UI assets.',
  )
  const files: PluginBundle['files'] = Object.create(null)
  let left = MAX_BYTES
  for (const path of paths) {
    const content = Object.hasOwn(given, path) ? given[path] : undefined
    ensure(typeof content === 'string' && content.trim() !== '', `Missing plugin file: ${path}`)
    ensure(!isLonger(content, left), 'Plugin bundles support up to 4 MiB.')
    left -= new TextEncoder().encode(content).byteLength
    files[path] = content
  }
  return { manifest, files }
}

/** Every file that the manifest names, once. */
export function declaredPaths({
  main,
  contributes: { views, agentTools = [] },
}: PluginManifest): Set<string> {
  return new Set([
    ...(main === undefined ? [] : [main]),
    ...views.map(({ html }) => html),
    ...agentTools.map(({ handler }) => handler).filter((path) => !path.startsWith('builtin:')),
  ])
}

/** Files are compared as they stand: to write all of them as JSON again takes a tenth of a second. */
export function isSameBundle(one: PluginBundle, other: unknown): boolean {
  const { files, manifest } = fieldsOf(other)
  const texts = fieldsOf(files)
  const paths = Object.keys(one.files)
  return (
    paths.length === Object.keys(texts).length &&
    paths.every((path) => one.files[path] === texts[path]) &&
    jsonObject(manifest) &&
    canonical(one.manifest) === canonical(manifest)
  )
}
