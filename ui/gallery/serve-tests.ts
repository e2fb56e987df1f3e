/** Builds the gallery and serves it to all test files: a page then loads in a few pieces. */
import { resolve } from 'node:path'
import { build, preview } from 'vite'
import type { TestProject } from 'vitest/node'
import { pageModules } from './page-modules.ts'

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the gallery is served. */
    gallery: string
  }
}

const root = resolve(import.meta.dirname, '../..')

export default async function serveGallery(project: TestProject) {
  const modules = Object.entries(pageModules).map(([name, file]) => [name, resolve(root, file)])
  const options = {
    configFile: resolve(import.meta.dirname, 'vite.config.ts'),
    logLevel: 'error',
    build: {
      outDir: resolve(root, '.cache/gallery-tests'),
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
  } as const
  await build(options)
  const server = await preview(options)
  project.provide('gallery', server.resolvedUrls?.local[0] ?? '')
  return () => server.close()
}
