/** Builds the gallery and serves it to all test files: a page then loads in a few pieces. */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build, type InlineConfig, preview, type Plugin } from 'vite'
import type { TestProject } from 'vitest/node'
import { pageModules } from './page-modules.ts'

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the gallery is served. */
    gallery: string
  }
}

const root = resolve(import.meta.dirname, '../..')

/** Every test begins with an empty cache, so packing the files would cost more than sending them. */
const unpacked: Plugin = {
  name: 'unpacked',
  configurePreviewServer({ middlewares }) {
    middlewares.use((request, _response, next) => {
      delete request.headers['accept-encoding']
      next()
    })
  },
}

export default async function serveGallery(project: TestProject) {
  const modules = Object.entries(pageModules).map(([name, file]) => [name, resolve(root, file)])
  // Runs side by side have a folder each.
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-gallery-'))
  const options: InlineConfig = {
    configFile: resolve(import.meta.dirname, 'vite.config.ts'),
    logLevel: 'error',
    plugins: [unpacked],
    build: {
      outDir: folder,
      emptyOutDir: true,
      minify: false,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Infinity,
      rolldownOptions: {
        input: {
          gallery: resolve(import.meta.dirname, 'index.html'),
          ...Object.fromEntries(modules),
        },
        preserveEntrySignatures: 'allow-extension',
        output: { entryFileNames: 'page-modules/[name].js' },
      },
    },
    preview: { port: 0 },
  }
  await build(options)
  const server = await preview(options)
  project.provide('gallery', server.resolvedUrls?.local[0] ?? '')
  return async () => {
    await server.close()
    await rm(folder, { recursive: true })
  }
}
