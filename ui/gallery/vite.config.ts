import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'

/** Serves the gallery: a page for looking at the kit, and for the tests that drive it. */
export default defineConfig({
  root: import.meta.dirname,
  // The pictures that the interface serves, such as the icons of files.
  publicDir: '../../client/applications/renderer/public',
  cacheDir: '../../.cache/gallery',
  plugins: [vue()],
  server: { host: '127.0.0.1', port: 4600, fs: { allow: ['../..'] } },
})
