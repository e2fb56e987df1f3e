/** The logos that the interface can draw by name: outside products, and the product's own marks. */
import {
  AGENT_SHAPE_ART,
  AGENT_SHAPES,
  agentAvatarEyes,
  agentAvatarMask,
} from '../agent-look/index.ts'
import { svgDataAddress } from '../svg/index.ts'
import { logoArtwork } from './generated/logos.ts'
import { parseIconLines } from './glyph.ts'

export interface Logo {
  /** The artwork, as an SVG data address. */
  source: string
  /** Keeps its own colours. Otherwise only its shape counts, in the current text colour. */
  color: boolean
}

const IN_COLOR = new Set(['claude-code', 'gemini-cli', 'google-antigravity', 'google', 'microsoft'])

const OUTSIDE_PRODUCTS = [
  'opencode',
  'claude-code',
  'github-copilot',
  'pi',
  'codex',
  'gemini-cli',
  'google-antigravity',
  'grok',
  'warp',
  'cursor',
  'openrouter',
  'openai',
  'anthropic',
  'mcp',
  'google',
  'github',
  'microsoft',
]

const artwork = parseIconLines(logoArtwork)

export const BRAND_ICONS: Readonly<Record<string, Logo>> = Object.fromEntries(
  OUTSIDE_PRODUCTS.map((name) => [
    name,
    { source: svgDataAddress(artwork.get(name)?.[0] ?? ''), color: IN_COLOR.has(name) },
  ]),
)

/** Other names of the same logos. */
export const BRAND_ALIASES: Readonly<Record<string, string>> = {
  claude: 'claude-code',
  copilot: 'github-copilot',
  'pi-agent': 'pi',
  gemini: 'gemini-cli',
  antigravity: 'google-antigravity',
  'antigravity-cli': 'google-antigravity',
  'grok-cli': 'grok',
  xai: 'grok',
  'cursor-agent': 'cursor',
  'cursor-cli': 'cursor',
  'claude-agent': 'anthropic',
}

/** The mascot as a line drawing; its body is the first of the agents' shapes. */
const mascot: Logo = {
  source: svgDataAddress(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128">' +
      `<path d="${AGENT_SHAPE_ART.bramblet.body}" fill="none" stroke="#000" stroke-width="4.5" ` +
      `stroke-linejoin="round"/>${agentAvatarEyes(AGENT_SHAPE_ART.bramblet.eyes, 'open', '#000')}</svg>`,
  ),
  color: false,
}

export const PRODUCT_ICONS: Readonly<Record<string, Logo>> = {
  zarvo: mascot,
  'zarvo-filled': { source: agentAvatarMask('bramblet'), color: false },
  agent: mascot,
  ...Object.fromEntries(
    AGENT_SHAPES.map((shape) => [
      `agent-${shape}`,
      { source: agentAvatarMask(shape), color: false },
    ]),
  ),
}

/** The logo name for a free text such as "Claude Code", or nothing. */
export function brandIconName(text: string | null | undefined): string | undefined {
  const name = (text ?? '').trim().toLowerCase().replaceAll(/\s+/g, '-')
  if (Object.hasOwn(BRAND_ICONS, name)) return name
  return Object.hasOwn(BRAND_ALIASES, name) ? BRAND_ALIASES[name] : undefined
}

/**
 * The icon of an agent backend. An agent that is reached over the Agent Client Protocol names
 * itself; the others are known by their provider.
 */
export function agentIconName(provider: string, name?: string | null): string {
  if (provider === 'zarvo') return 'zarvo-filled'
  return brandIconName(provider === 'acp' ? name : provider) ?? 'agent'
}
