/*
 * Bundles the index for the browser in memory and expects no chunk to import anything, so a module
 * left outside the bundle fails it.
 */
import { fileURLToPath } from 'node:url'
import { rolldown } from 'rolldown'
import { expect, it } from 'vitest'

it('reaches a page without any code of the server', async () => {
  const input = fileURLToPath(new URL('index.ts', import.meta.url))
  const bundle = await rolldown({ input, platform: 'browser', logLevel: 'silent' })
  const { output } = await bundle.generate({ format: 'esm' })
  expect(output.flatMap((file) => (file.type === 'chunk' ? file.imports : []))).toEqual([])
})
