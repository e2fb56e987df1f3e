/*
 * Checks which plugin is picked to draw a file or a web link, using made-up plugins that are on,
 * off or core. The cases go through the choice as the window does: first the contributions of
 * enabled plugins, then those that match, then the rule that two matches count as none. Each
 * preview case also checks the path that the plugin is given for the file.
 */
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import type { PluginManifest } from '@zarvo/plugin-sdk/manifest/types'
import { expect, test } from 'vitest'
import {
  availablePluginCards,
  matchingFilePreview,
  matchingFileViewer,
  webLinkViewer,
} from './renderers.ts'

/**
 * A plugin is on and not core unless `state` says otherwise.
 */
const plugin = (
  id: string,
  contributes: object,
  state: { enabled?: boolean; core?: boolean } = {},
) => ({
  enabled: true,
  core: false,
  ...state,
  manifest: manifestOf({ id }, contributes) as unknown as PluginManifest,
})

const card = (id: string, match: object, filePreview = true) => ({
  id,
  view: id,
  match,
  filePreview,
})
const yaml = { extensions: ['yaml'], contentIncludes: 'apiVersion' }
/**
 * Two plugins claim csv, so neither may draw it. For txt there is one card without file preview
 * and one whose plugin is off, so nothing is left.
 */
const plugins = [
  plugin('acme.one', {
    cards: [
      card('kube', yaml),
      card('text', { extensions: ['txt'] }, false),
      card('make', { extensions: ['makefile'] }),
    ],
  }),
  plugin('acme.two', { cards: [card('list', { extensions: ['csv'] })] }),
  plugin('acme.three', { cards: [card('table', { extensions: ['csv'] })] }),
  plugin('acme.four', { cards: [card('off', { extensions: ['txt'] })] }, { enabled: false }),
]

// The refused rows differ from a matching one in a single respect: content without the marker, a
// folder whose name merely begins like the root, a path through .git, or no root at all.
test.each<[root: string, path: string, source: string, renderer: string | undefined]>([
  ['/home/garden', '/home/garden/beds/a.YAML', 'APIVERSION: 1', 'kube'],
  ['/home/garden/', '/home/garden/a.yaml', 'apiVersion: 1', 'kube'],
  ['C:\\garden\\', 'C:\\garden\\a.yaml', 'apiVersion: 1', 'kube'],
  ['/home/garden', '/home/garden/beds.old/Makefile', '', 'make'],
  ['/home/garden', '/home/garden/a.yaml', 'beds: 1', undefined],
  ['/home/garden', '/home/gardens/a.yaml', 'apiVersion: 1', undefined],
  ['/home/garden', '/home/garden/.git/a.yaml', 'apiVersion: 1', undefined],
  ['', '/a.yaml', 'apiVersion: 1', undefined],
  ['/home/garden', '/home/garden/a.csv', '', undefined],
  ['/home/garden', '/home/garden/a.txt', '', undefined],
])('in %j the file %j with %j is drawn by %j', (root, path, source, renderer) => {
  const found = matchingFilePreview(availablePluginCards(plugins), root, path, source)
  expect(found?.renderer.id).toBe(renderer)
  // The plugin gets the path below the root with forward slashes: 'C:\\garden\\a.yaml' becomes
  // 'a.yaml'. Without a renderer both sides are undefined.
  expect(found?.target.file).toBe(renderer && path.replaceAll('\\', '/').replace(/^.*garden\//, ''))
})

test('a file of notes has the one viewer that is on for it', () => {
  const viewer = (id: string, ...extensions: string[]) => ({
    fileViewers: [{ id, view: id, extensions }],
  })
  const installed = [
    plugin('acme.one', viewer('tables', 'csv', 'xlsx')),
    plugin('acme.two', viewer('sheets', 'csv'), { enabled: false }),
    plugin('acme.three', viewer('books', 'xlsx')),
  ]
  const found = (name: string) => matchingFileViewer(installed, name)?.id
  // For csv the second viewer is off, which leaves 'tables'; xlsx has two viewers that are on, so
  // none; a file merely named 'csv' has no extension.
  expect(['a.CSV', 'a.xlsx', 'csv'].map(found)).toEqual(['tables', undefined, undefined])
})

test('web links are shown by the application’s own browser alone', () => {
  const browser = { webLinkViewers: [{ id: 'page', view: 'page' }] }
  const other = plugin('acme.browser', browser)
  const own = plugin('zarvo.browser', browser, { core: true })
  // The other plugin stands first in the list, so the result shows that core decides and not the
  // order.
  expect(webLinkViewer([other, own])?.pluginId).toBe('zarvo.browser')
  expect(webLinkViewer([other, { ...own, enabled: false }])).toBeUndefined()
})
