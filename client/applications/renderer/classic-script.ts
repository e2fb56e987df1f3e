import { rolldown } from 'rolldown'

/**
 * The text of a script that stands alone, for where no modules can be loaded. It may import the texts
 * that it is given by their names.
 */
export async function classicScript(
  input: string,
  texts: Record<string, string> = {},
): Promise<string> {
  const plugin = {
    name: 'texts',
    resolveId: (id: string) => (Object.hasOwn(texts, id) ? `\0${id}` : undefined),
    load: (id: string) =>
      id.startsWith('\0') && Object.hasOwn(texts, id.slice(1))
        ? `export default ${JSON.stringify(texts[id.slice(1)])}`
        : undefined,
  }
  const bundle = await rolldown({ input, plugins: [plugin] })
  const { output } = await bundle.generate({ format: 'iife', minify: true })
  await bundle.close()
  return output[0].code
}
