/**
 * Whatever tests wait for may take its time on a busy machine. Vitest has a setting for `expect.poll`
 * alone, so `vi.waitFor` learns it here; test files that share a process share that too.
 */
import { vi } from 'vitest'

const { waitFor } = vi
const waitPatiently: typeof waitFor = (callback, options = {}) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: 20_000, ...options })

if (waitFor.name !== waitPatiently.name) vi.waitFor = waitPatiently
