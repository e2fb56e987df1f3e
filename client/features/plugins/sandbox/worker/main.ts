/** The first script of every plugin's worker. The page that holds the worker sends it what to run. */
import type { FromWorker, ToWorker } from '../messages.ts'
import { offerRandomIds } from '../random-ids.ts'
import { PluginWorker } from './plugin-worker.ts'

const worker = globalThis as unknown as {
  postMessage(message: FromWorker): void
  close(): void
}

const plugin = new PluginWorker({
  post: (message) => worker.postMessage(message),
  close: () => worker.close(),
  async load(code) {
    const address = URL.createObjectURL(new Blob([code], { type: 'text/javascript' }))
    try {
      return await import(/* @vite-ignore */ address)
    } finally {
      URL.revokeObjectURL(address)
    }
  },
})

offerRandomIds()
Object.assign(console, { log: plugin.log, warn: plugin.log, error: plugin.log })
addEventListener('message', ({ data }: MessageEvent<ToWorker>) => void plugin.receive(data))
addEventListener('unhandledrejection', (event) => {
  event.preventDefault()
  plugin.log(event.reason)
})
