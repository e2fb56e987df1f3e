// Builds what changed: the programs for Node that bundles.mjs lists, the plugins, and the interface's pages.
// `node scripts/build.mjs [name…]` builds only the named ones.
import { createHash } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join, relative } from 'node:path'
import { rolldown } from 'rolldown'
import { build as buildPages } from 'vite'
import { alone } from './alone.mjs'
import { bundles } from './bundles.mjs'
import { nodeConditions, onDemand, readOnDemand } from './bundling.mjs'
import { pluginModule } from './plugins.mjs'

const memory = '.cache/build'
const renderer = 'client/applications/renderer'
mkdirSync(memory, { recursive: true })

const stamp = (file) => {
  const { mtimeMs, size } = statSync(file, { throwIfNoEntry: false }) ?? {}
  return `${mtimeMs}:${size}`
}

/** What decides about every build besides its sources: the scripts here and the installed packages. */
const ground = createHash('sha256')
for (const file of ['build.mjs', 'bundles.mjs', 'bundling.mjs', 'plugins.mjs']) {
  ground.update(readFileSync(join('scripts', file)))
}
ground.update(readFileSync('package-lock.json'))
const groundDigest = ground.digest('hex')

/** Runs a build unless its outputs stand and none of the files it read has changed since. */
async function unlessUnchanged(name, output, build, further = []) {
  const file = join(memory, `${name}.json`)
  const last = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined
  if (
    last?.ground === groundDigest &&
    existsSync(output) &&
    Object.entries(last.files).every(([path, was]) => stamp(path) === was)
  ) {
    return
  }
  rmSync(file, { force: true })
  const started = performance.now()
  const sources = new Set(further)
  await build({
    name: 'note-sources',
    buildEnd() {
      for (const id of this.getModuleIds()) {
        const path = id.replace(/[?#].*$/, '')
        if (path.startsWith('/') && !path.includes('/node_modules/')) sources.add(path)
      }
    },
  })
  // Named from here: a copy of this folder looks at its own files.
  const files = Object.fromEntries([...sources].map((path) => [relative('', path), stamp(path)]))
  writeFileSync(file, JSON.stringify({ ground: groundDigest, files }))
  console.log(`built ${name} in ${Math.round(performance.now() - started)} ms`)
}

/** Last, since programs of the former build may just be starting. */
function removeFormerChunks(directory, written) {
  const chunks = join(directory, 'chunks')
  for (const name of existsSync(chunks) ? readdirSync(chunks) : []) {
    if (!written.has(`chunks/${name}`)) rmSync(join(chunks, name))
  }
}

async function buildBundle({ entries, directory, format, external = [], after }, noteSources) {
  const bundle = await rolldown({
    input: entries,
    platform: 'node',
    external,
    experimental: { importDefer: true },
    resolve: { conditionNames: nodeConditions },
    transform: { define: { 'process.env.NODE_ENV': '"production"' } },
    plugins: [noteSources, readOnDemand],
    onLog(level, log, handle) {
      if (log.code === 'EVAL' || log.code === 'COMMONJS_VARIABLE_IN_ESM') return
      // Nothing is left to be found where the programs run.
      handle(log.code === 'UNRESOLVED_IMPORT' ? 'error' : level, log)
    },
  })
  const { output } = await bundle.write({
    dir: directory,
    format,
    entryFileNames: '[name].js',
    chunkFileNames: 'chunks/[name]-[hash].js',
    ...(format === 'cjs' && { codeSplitting: { groups: onDemand } }),
    charset: 'ascii',
    comments: { legal: true, annotation: false, jsdoc: false },
    sourcemap: true,
  })
  await bundle.close()
  removeFormerChunks(directory, new Set(output.map(({ fileName }) => fileName)))
  // The nearest package.json decides how Node reads the files.
  mkdirSync(directory, { recursive: true })
  const type = format === 'cjs' ? 'commonjs' : 'module'
  writeFileSync(join(directory, 'package.json'), `${JSON.stringify({ type })}\n`)
  await after?.()
}

/** Several rows may share a folder, which therefore stands for none of them. */
const firstFile = ({ directory, entries }) => join(directory, `${Object.keys(entries)[0]}.js`)

const wanted = process.argv.slice(2)
const chosen = (name) => wanted.length === 0 || wanted.includes(name)

const jobs = bundles
  .filter(({ name }) => chosen(name))
  .map((row) =>
    alone(join(memory, `${row.name}.lock`), () =>
      unlessUnchanged(row.name, firstFile(row), (noteSources) => buildBundle(row, noteSources)),
    ),
  )

const filesIn = (folder) =>
  readdirSync(folder, { recursive: true })
    .map((name) => join(folder, name))
    .filter((file) => statSync(file).isFile() && !file.endsWith('.test.ts'))

const modules = 'plugins/dist'
const plugins = readdirSync('plugins').filter((name) =>
  existsSync(join('plugins', name, 'manifest.ts')),
)

/** The modules from which the interface takes the plugins that come with it. */
async function buildPlugins() {
  mkdirSync(modules, { recursive: true })
  const built = plugins.map((name) => {
    const output = join(modules, `${name}.js`)
    const folder = join('plugins', name)
    const build = async (noteSources) =>
      writeFileSync(output, await pluginModule(folder, noteSources))
    return unlessUnchanged(`plugin-${name}`, output, build, [
      ...filesIn(folder),
      ...filesIn('ui/theme'),
    ])
  })
  await Promise.all(built)
}

const pluginsBuilt = chosen('plugins') || chosen('interface') ? buildPlugins() : undefined
if (pluginsBuilt) jobs.push(pluginsBuilt)

if (chosen('interface')) {
  const buildInterface = () =>
    unlessUnchanged(
      'interface',
      'client/dist/ui/index.html',
      (noteSources) =>
        buildPages({
          root: renderer,
          configLoader: 'runner',
          logLevel: 'warn',
          plugins: [noteSources],
        }),
      // What is read without being a module: the configuration, the scripts that it bundles by
      // themselves, files that are copied, and stylesheets that others import.
      [
        ...[
          'vite.config.ts',
          'classic-script.ts',
          'boot-screen.ts',
          'boot.ts',
          'plugin-sandbox.ts',
        ].map((file) => join(renderer, file)),
        ...filesIn('client/features/plugins/sandbox'),
        ...filesIn('plugin-sdk'),
        ...filesIn(join(renderer, 'public')),
        ...filesIn('ui/theme'),
      ],
    )
  jobs.push(pluginsBuilt.then(buildInterface))
}

for (const { reason } of await Promise.allSettled(jobs)) {
  if (!reason) continue
  console.error(reason instanceof Error ? reason.message : reason)
  process.exitCode = 1
}
