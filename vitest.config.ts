import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

/**
 * Kinds of tests, side by side: `node` and `pure` for everything without a page, `page` for components
 * and stores in a simulated document, `browser` for what needs real layout, focus or a running
 * application and drives Chromium itself.
 */
const browserTests = '**/*.browser.test.ts'
const ignored = ['**/node_modules/**', '**/dist/**']
/** Pure functions, whose test files can share one process without meeting each other's state. */
const pureTests = ['contracts', 'content-domain'].map((folder) => `${folder}/**/*.test.ts`)
const pageFolders = ['ui', 'client/modules', 'client/features', 'client/applications', 'plugins']
const pageTests = pageFolders.map((folder) => `${folder}/**/*.test.ts`)

export default defineConfig({
  plugins: [vue()],
  test: {
    experimental: { fsModuleCache: true },
    // Patience for a busy machine: what hangs is found all the same, and nothing else fails.
    testTimeout: 30_000,
    hookTimeout: 60_000,
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: ['**/*.test.ts'],
          exclude: [...ignored, browserTests, ...pureTests, ...pageTests],
        },
      },
      {
        extends: true,
        test: { name: 'pure', environment: 'node', isolate: false, include: pureTests },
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
          globalSetup: './ui/gallery/serve-tests.ts',
          include: [browserTests],
          exclude: ignored,
          testTimeout: 120_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
})
