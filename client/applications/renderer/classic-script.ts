import { rolldown } from 'rolldown'

/** The text of a script that stands alone, for where no modules can be loaded. */
export async function classicScript(input: string): Promise<string> {
  const bundle = await rolldown({ input })
  const { output } = await bundle.generate({ format: 'iife', minify: true })
  await bundle.close()
  return output[0].code
}
