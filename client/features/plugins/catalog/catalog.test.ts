/*
 * Checks the access sentences word for word in English, since they are what a person agrees to
 * when turning a plugin on. The manifests go through the SDK's own validation before their
 * sentences are built. A change to the English texts or to their order has to be matched here.
 */
import { validateBundle } from '@zarvo/plugin-sdk/bundle'
import { PLUGIN_THEME_TOKENS } from '@zarvo/plugin-sdk/theme-tokens'
import { validateManifest } from '@zarvo/plugin-sdk/manifest/manifest'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { expect, test } from 'vitest'
import { pluginAccess, requestsAccess } from './access.ts'
import { catalogMessages } from './messages/index.ts'
import { midnightThemes } from './midnight.ts'

const texts = catalogMessages('en-US')
/**
 * Validating first means that pluginAccess gets a manifest of the shape it expects, not the raw
 * test object.
 */
const access = (change: object, contributes?: object) =>
  pluginAccess(validateManifest(manifestOf(change, contributes)), texts)

test('the themes that are offered are whole, and ask for nothing', () => {
  const { manifest } = validateBundle(midnightThemes)
  // For each theme, the known tokens that it doesn't set.
  const missing = manifest.contributes.themes!.map(({ tokens }) =>
    PLUGIN_THEME_TOKENS.filter((name) => !(name in tokens)),
  )
  // Three themes, each leaving out exactly this token. A token added to the SDK's list but not to
  // the themes fails here.
  expect(missing).toEqual(Array(3).fill(['--ed-markdown-connection-highlight']))
  expect(requestsAccess(manifest)).toBe(false)
  // Without a main the first sentence names no network, and each theme adds one line for its agent
  // themes.
  expect(pluginAccess(manifest, texts)).toEqual([
    'API access: none · declarative themes · no executable code',
    ...['Midnight', 'Midnight Violet', 'Midnight Carbon'].map(
      (title) => `${title} agent themes: opencode, claude-code · next launch`,
    ),
  ])
})

test('a person reads what a plugin may do before it is on', () => {
  // The plugin has code but no network list, hence 'sandbox network disabled'.
  expect(access({ permissions: ['storage', 'process'], executables: ['kubectl', 'helm'] })).toEqual(
    [
      'API access: storage, process · sandbox network disabled',
      'Host execution: kubectl, helm. Enabling grants these tools access as your host OS user, including their credentials and network access.',
    ],
  )
  const github = ['connection:github:read', 'connection:github:api']
  // Index 0 is the API sentence. Without the write level, both halves of this one speak of reading
  // only.
  expect(access({ permissions: github })[1]).toBe(
    'Uses your GitHub connection, as you: reads what its tools offer, and calls the GitHub API with everything your sign-in allows (reads only). Zarvo makes each call and keeps the sign-in.',
  )
  // One whole scheme and one exact server, to cover both forms of a source.
  expect(access({ network: ['https:', 'wss://live.example'] })[1]).toMatch(
    'connects to any https server, wss://live.example.',
  )
  const agentTools = [
    {
      name: 'sum',
      description: 'Adds.',
      access: 'write',
      inputSchema: { type: 'object' },
      handler: 'a.js',
    },
  ]
  // The handler has no 'builtin:' prefix, which is what adds the sentence about custom tools.
  expect(access({}, { agentTools })[1]).toBe(
    "Agent tools: acme_notes_sum. Your agents can call them; writes reach only this plugin's content that you can edit. Custom tools run in an isolated sandbox without network, files or timers.",
  )
})
