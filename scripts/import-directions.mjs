/**
 * Which way imports point: the rules for dependency-cruiser, which `bin/check` asks. An import counts
 * as the file that it leads to, however it is written; so do those in components and those of types.
 *
 * A folder uses the folders that its line names and nothing else of ours; a folder inside it with a
 * line of its own is not part of it. New features, modules of the service and plugins need no line.
 * Another new folder does, and is refused until it has one.
 */

const shared = ['basics', 'contracts', 'content-domain', 'sync-core', 'plugin-sdk']
const kit = [...shared, 'ui']
const page = [...kit, 'client/modules']
const engine = [...shared, 'sqlite', 'content-engine']

/** @type {[folder: string, uses: string[], reason: string][]} */
const layers = [
  ['basics', [], 'The basics stand on nothing of ours.'],
  ['contracts', ['basics'], 'The contracts stand on the basics only.'],
  [
    '(content-domain|sync-core|plugin-sdk)',
    shared,
    'Shared packages use the contracts and each other only.',
  ],
  ['sqlite', ['basics'], 'The database layer uses the basics only.'],
  [
    'service-client',
    ['basics', 'contracts'],
    'The client of the service uses the basics and the contracts only.',
  ],
  [
    'content-engine',
    ['basics', 'contracts', 'content-domain', 'sqlite'],
    'The engine uses the contracts and the content model only.',
  ],

  ['ui', shared, 'The kit knows no feature.'],
  ['client/modules', kit, 'Client modules know no feature and no other process.'],
  ['client/features', page, 'Features know neither the application nor another process.'],
  [
    'client/applications',
    [...page, 'client/features', 'plugins'],
    'The interface reaches other processes through its bridges.',
  ],
  ['plugins', kit, 'Plugins use their own kit, the contracts and the component kit.'],

  ['client/desktop', [...shared, 'service-client'], 'The shell uses the shared packages only.'],
  [
    'client/desktop/(preload|pages)',
    page,
    'What runs beside a page uses the kit and the client modules only.',
  ],
  ['desktop-runtime', [], 'The runtime knows nothing of the application that it runs.'],

  ['cloud', engine, 'The cloud uses the shared packages and the engine only.'],
  ['relay', shared, 'The relay uses the shared packages only.'],
  [
    'daemon',
    [...engine, 'service-client', 'cloud', 'relay'],
    'The service uses the shared packages, the engine, the cloud and the relay only.',
  ],
]

/** The folders of the service that are none of its modules. */
const frame = 'base|commands|host|web|entries|test'

/** What is refused within those limits. */
const rules = [
  {
    name: 'node',
    comment: 'Pages run this too, and have no Node.',
    from: {
      path: '^(basics|contracts|content-domain|sync-core|plugin-sdk|ui|client|plugins)/',
      pathNot: ['^basics/node/', '^client/desktop/(?!preload|pages)'],
    },
    to: { path: '^basics/node/' },
  },
  {
    name: 'features',
    comment: 'Reach another feature through what it exports on its index.',
    from: { path: '^client/(?:applications|features/([^/]+))/' },
    to: {
      path: '^client/features/',
      pathNot: ['^client/features/$1/', '^client/features/[^/]+/index\\.ts$'],
    },
  },
  {
    name: 'content-contracts',
    comment: 'Take the functions and values of content from @zarvo/contracts/daemon.',
    from: { path: '^(ui|client/(modules|features|applications))/' },
    to: { path: '^contracts/daemon/content/', dependencyTypesNot: ['type-only'] },
  },
  {
    name: 'service-client-runtime',
    comment: 'This also serves the web bridge, which has no desktop runtime.',
    from: { path: '^service-client/' },
    to: { path: '(^|/)electron(/|$)' },
  },
  {
    name: 'daemon-base',
    comment: 'What all modules use knows none of them.',
    from: { path: '^daemon/base/' },
    to: { path: '^daemon/(?!base/)' },
  },
  {
    name: 'daemon-modules',
    comment: 'Modules are called and never call back: register what they answer in an entry.',
    from: { path: `^daemon/(?!(${frame})/)` },
    to: { path: '^daemon/(commands|host|web|entries)/' },
  },
  {
    name: 'daemon-indexes',
    comment: 'Reach a module of the service through its index.',
    from: { path: '^daemon/(?!entries/)([^/]+)/' },
    to: { path: `^daemon/(?!(${frame}|$1)/)`, pathNot: '^daemon/[^/]+/index\\.ts$' },
  },
]

/** Tests, measures and the build may import anything. */
const free = [
  '\\.test\\.ts$',
  '^daemon/test/',
  '^ui/gallery/browser\\.ts$',
  '^(tests|bench|scripts)/',
  '^[^/]+$',
]
const installed = '(^|/)node_modules/'
const folders = layers.map(([folder]) => folder)

/** The files of a folder, without those inside it that have a line of their own. */
function filesOf(folder) {
  const inner = folders.filter((other) => other.startsWith(`${folder}/`))
  return `^${folder}/${inner.map((other) => `(?!${other.slice(folder.length + 1)}/)`).join('')}`
}

export default {
  forbidden: [
    ...layers.map(([folder, uses, comment]) => ({
      name: folder,
      comment,
      from: { path: filesOf(folder) },
      to: { pathNot: [installed, ...[folder, ...uses].map(filesOf)], dependencyTypesNot: ['core'] },
    })),
    {
      name: 'layers',
      comment: 'This folder needs a line in scripts/import-directions.mjs.',
      from: { pathNot: folders.map(filesOf) },
      to: {},
    },
    ...rules,
  ].map(({ from, ...rule }) => ({
    ...rule,
    severity: 'error',
    from: { ...from, pathNot: [...free, ...(from.pathNot ?? [])] },
  })),
  options: {
    // Otherwise imports of types are passed over.
    tsPreCompilationDeps: true,
    doNotFollow: { path: installed },
    // Everybody may know the application's version, and what the build makes for them, also before it has.
    exclude: {
      path: ['(^|/)(dist|generated)/', '^@zarvo/plugins/', '^\\.', '^package\\.json$', '^virtual:'],
    },
    enhancedResolveOptions: {
      exportsFields: ['exports'],
      conditionNames: ['import', 'default'],
      extensions: ['.ts', '.vue', '.mjs', '.js'],
    },
  },
}
