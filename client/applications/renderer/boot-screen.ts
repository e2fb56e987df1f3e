import { fileURLToPath } from 'node:url'
import { AGENT_SHAPE_ART, agentAvatarEyes } from '@zarvo/ui/agent-look'
import type { Plugin } from 'vite'
import { classicScript } from './classic-script.ts'

/** The mascot's outline, with its eyes as a shape of their own so that they can blink. */
const mascot = [
  '<svg width="40" height="40" viewBox="0 0 128 128" aria-hidden="true">',
  `<path d="${AGENT_SHAPE_ART.bramblet.body}" fill="none" stroke="currentColor" stroke-width="4.5" stroke-linejoin="round"/>`,
  `<g class="eyes">${agentAvatarEyes(AGENT_SHAPE_ART.bramblet.eyes, 'open', 'currentColor')}</g>`,
  '</svg>',
].join('')

const script = fileURLToPath(new URL('boot.ts', import.meta.url))

/**
 * Completes the boot screen, which paints before the interface's own modules have come: its mascot
 * stands in the markup, and `boot.ts` becomes a classic script, for which the first paint waits.
 */
export function bootScreen(): Plugin {
  return {
    name: 'boot-screen',
    async buildStart() {
      const source = await classicScript(script)
      this.emitFile({ type: 'asset', fileName: 'boot.js', source })
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html) => ({
        html: html.replace('<!-- mascot -->', mascot),
        tags: [{ tag: 'script', attrs: { src: '/boot.js' }, injectTo: 'head-prepend' }],
      }),
    },
  }
}
