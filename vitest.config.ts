import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

/**
 * Three kinds of tests, side by side: `node` for everything without a page, `page` for components
 * and stores in a simulated document, `browser` for what needs real layout, focus or a running
 * application and drives Chromium itself.
 */
const browserTests = '**/*.browser.test.ts'
const ignored = ['**/node_modules/**', '**/dist/**']
const pageFolders = ['ui', 'client/modules', 'client/features', 'client/applications', 'plugins']
const pageTests = pageFolders.map((folder) => `${folder}/**/*.test.ts`)

export default defineConfig({
  plugins: [vue()],
  test: {
    experimental: { fsModuleCache: true },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: ['**/*.test.ts'],
          exclude: [...ignored, browserTests, ...pageTests],
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          environment: 'happy-dom',
          include: pageTests,
          exclude: [...ignored, browserTests],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: [browserTests],
          exclude: ignored,
          testTimeout: 60_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
})
