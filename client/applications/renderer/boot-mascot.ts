import { AGENT_SHAPE_ART, agentAvatarEyes } from '@zarvo/ui/agent-look'
import type { Plugin } from 'vite'

/** The mascot's outline, with its eyes as a shape of their own so that they can blink. */
const mascot = [
  '<svg width="40" height="40" viewBox="0 0 128 128" aria-hidden="true">',
  `<path d="${AGENT_SHAPE_ART.bramblet.body}" fill="none" stroke="currentColor" stroke-width="4.5" stroke-linejoin="round"/>`,
  `<g class="eyes">${agentAvatarEyes(AGENT_SHAPE_ART.bramblet.eyes, 'open', 'currentColor')}</g>`,
  '</svg>',
].join('')

/** Draws the mascot into the boot screen's markup, which paints before any script has run. */
export function bootMascot(): Plugin {
  return {
    name: 'boot-mascot',
    transformIndexHtml: (html) => html.replace('<!-- mascot -->', mascot),
  }
}
