/** Serves the gallery once for all test files that look at it; what one has loaded is ready for the next. */
import { resolve } from 'node:path'
import { createServer, type Plugin } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    /** Where the gallery is served. */
    gallery: string
  }
}

/** Nobody reads the way back to the sources in a test, and it is half of what a page would load. */
const withoutSourceMaps: Plugin = {
  name: 'without-source-maps',
  enforce: 'post',
  transform: (code) => ({ code, map: { mappings: '' } }),
}

export default async function serveGallery(project: TestProject) {
  const server = await createServer({
    configFile: resolve(import.meta.dirname, 'vite.config.ts'),
    cacheDir: resolve(import.meta.dirname, '../../.cache/gallery-tests'),
    logLevel: 'error',
    plugins: [withoutSourceMaps],
    server: { port: 0, hmr: false, watch: null },
  })
  await server.listen()
  project.provide('gallery', server.resolvedUrls?.local[0] ?? '')
  return () => server.close()
}
