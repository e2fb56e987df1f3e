import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/**
 * Kinds of tests, side by side: `node` and `pure` for everything without a page, `page` for components
 * and stores in a simulated document, `browser` for what needs real layout, focus or a running
 * application and drives Chromium itself.
 */
const browserTests = '**/*.browser.test.ts'
const ignored = ['**/node_modules/**', '**/dist/**']
/** Pure functions, whose test files can share one process without meeting each other's state. */
const pureTests = ['basics', 'contracts', 'content-domain'].map(
  (folder) => `${folder}/**/*.test.ts`,
)
const pageFolders = ['ui', 'client/modules', 'client/features', 'client/applications', 'plugins']
const pageTests = pageFolders.map((folder) => `${folder}/**/*.test.ts`)

/** What takes longest starts first, which Vitest finds out by itself only from its second run on. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isLong = ({ moduleId }: TestSpecification) =>
      /\/(tests|gallery|accounts)\/[^/]+$|\/random-walk/.test(moduleId)
    const sorted = await super.sort(files)
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))]
  }
}

export default defineConfig({
  plugins: [vue()],
  test: {
    experimental: { fsModuleCache: true },
    sequence: { sequencer: LongestFirst },
    // Patience for a busy machine: what hangs is found all the same, and nothing else fails.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    setupFiles: './tests/patience.ts',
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
          isolate: false,
          setupFiles: ['./tests/patience.ts', './client/modules/clean-page.ts'],
          include: pageTests,
          exclude: [...ignored, browserTests],
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          isolate: false,
          globalSetup: './ui/gallery/serve-tests.ts',
          include: [browserTests],
          exclude: ignored,
          // Its steps have a patience of their own.
          testTimeout: 300_000,
          hookTimeout: 300_000,
        },
      },
    ],
  },
})
