// Makes the module of a plugin: its manifest, and the text of every file that this names. A file lies
// in the plugin's folder as it is, or is built from the TypeScript of its name: a script for its worker
// or an agent's tool, or a page whose script draws into `#app`.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { gzipSync } from 'node:zlib'
import vue from '@vitejs/plugin-vue'
import { rolldown } from 'rolldown'
import { build } from 'vite'

/** Where a page takes the application's own look. */
const STYLES = '/*__ZARVO_CSS__*/'

export async function pluginModule(folder, noteSources) {
  const { manifest, paths } = await readManifest(folder, noteSources)
  const files = {}
  for (const path of paths) files[path] = await fileOf(folder, path, noteSources)
  // A text is read faster than an object in a script.
  return `export default JSON.parse(${JSON.stringify(JSON.stringify({ manifest, files }))})\n`
}

async function readManifest(folder, noteSources) {
  const source = `
    import manifest from ${JSON.stringify(resolve(folder, 'manifest.ts'))}
    import { declaredPaths } from '@zarvo/plugin-sdk/bundle'
    import { validateManifest } from '@zarvo/plugin-sdk/manifest/manifest'
    const checked = validateManifest(manifest)
    export default { manifest: checked, paths: [...declaredPaths(checked)] }`
  const entry = resolve(folder, 'read-manifest.js')
  const given = {
    name: 'given',
    resolveId: (id) => (id === entry ? id : undefined),
    load: (id) => (id === entry ? source : undefined),
  }
  const code = await scriptOf(entry, [given, noteSources])
  const address = `data:text/javascript;base64,${Buffer.from(code).toString('base64')}`
  return (await import(address)).default
}

async function fileOf(folder, path, noteSources) {
  const file = join(folder, path)
  if (existsSync(file)) {
    const text = readFileSync(file, 'utf8')
    const styles = text.includes(STYLES) ? await sharedStyles() : ''
    // As a function, since a text could hold signs of a pattern.
    return text.replace(STYLES, () => styles)
  }
  const entry = resolve(file.replace(/\.\w+$/, '.ts'))
  return path.endsWith('.html') ? pageOf(entry, noteSources) : scriptOf(entry, [noteSources])
}

async function scriptOf(input, plugins) {
  const bundle = await rolldown({ input, plugins })
  const { output } = await bundle.generate({ format: 'es', minify: true, codeSplitting: false })
  await bundle.close()
  return output[0].code
}

/** The page of a script. Both travel packed, since every window reads all installed plugins as it starts. */
async function pageOf(entry, noteSources) {
  const { code, css } = await bundlePage(entry, [noteSources])
  const [style, script] = [css, code].map((text) => gzipSync(text).toString('base64'))
  return `<div id="app"></div><script type="module">
const text = (packed) => new Response(new Blob([Uint8Array.fromBase64(packed)]).stream().pipeThrough(new DecompressionStream('gzip'))).text()
const [style, script] = await Promise.all([text('${style}'), text('${script}')])
document.head.append(Object.assign(document.createElement('style'), { textContent: style }))
await import(URL.createObjectURL(new Blob([script], { type: 'text/javascript' })))
</script>`
}

let styles
/** The kit's public stylesheet, which the window has too. */
const sharedStyles = () =>
  (styles ??= bundlePage(resolve('ui/theme/kit.css')).then(({ css }) => css))

/** A script or stylesheet with everything that it imports; pages of plugins can load nothing. */
async function bundlePage(entry, plugins = []) {
  const { output } = await build({
    configFile: false,
    logLevel: 'warn',
    plugins: [vue(), ...plugins],
    resolve: { dedupe: ['vue'] },
    build: {
      write: false,
      target: 'chrome140',
      assetsInlineLimit: Infinity,
      modulePreload: false,
      rolldownOptions: { input: entry, output: { codeSplitting: false } },
    },
  })
  const css = output.filter(({ fileName }) => fileName.endsWith('.css'))
  const chunk = output.find(({ type }) => type === 'chunk')
  return {
    code: chunk ? licencesOf(chunk.moduleIds) + chunk.code : '',
    css: css.map(({ source }) => source).join('\n'),
  }
}

/** What the authors of the packages in a page ask to be told with them. */
function licencesOf(files) {
  const packages = files.flatMap((file) => file.match(/^.*node_modules\/(?:@[^/]+\/)?[^/]+/) ?? [])
  const texts = [...new Set(packages)].flatMap((folder) => {
    const name = readdirSync(folder).find((file) => /^licen[cs]e/i.test(file))
    return name ? readFileSync(join(folder, name), 'utf8') : []
  })
  return [...new Set(texts)].map((text) => `/* ${text.replaceAll('*/', '* /')} */\n`).join('')
}
