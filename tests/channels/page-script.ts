import { rolldown } from 'rolldown'

/** The page's half of channels, which a page then has as `relay`. */
export async function relayScript(): Promise<string> {
  const bundle = await rolldown({
    input: 'client/modules/relay-channel/index.ts',
    platform: 'browser',
    logLevel: 'silent',
  })
  const { output } = await bundle.generate({ format: 'iife', name: 'relay' })
  return `${output[0].code}\nglobalThis.relay = relay`
}
