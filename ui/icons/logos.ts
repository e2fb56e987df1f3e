/** The logos that the interface can draw by name: outside products, and the product's own marks. */
import { isOneOf } from '@zarvo/basics/values'
import { shallowRef } from 'vue'
import {
  AGENT_SHAPE_ART,
  AGENT_SHAPES,
  agentAvatarEyes,
  agentAvatarMask,
} from '../agent-look/index.ts'
import { svgDataAddress } from '../svg/index.ts'
import { parseIconLines } from './glyph.ts'

export interface Logo {
  /** The artwork, as an SVG data address. */
  source: string
  /** Keeps its own colours. Otherwise only its shape counts, in the current text colour. */
  color: boolean
}

const IN_COLOR = new Set(['claude-code', 'gemini-cli', 'google-antigravity', 'google', 'microsoft'])

export const BRANDS = [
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

const NOTHING = '<svg xmlns="http://www.w3.org/2000/svg"/>'
/** By brand. They weigh more than many a screen and few show one, so they load with the first. */
const artwork = shallowRef<ReturnType<typeof parseIconLines>>()
let loading: Promise<void> | undefined

function drawingOf(brand: string): string {
  loading ??= import('./generated/logos.ts').then(
    ({ logoArtwork }) => void (artwork.value = parseIconLines(logoArtwork)),
    // The next logo tries again.
    () => void (loading = undefined),
  )
  return artwork.value?.get(brand)?.[0] ?? NOTHING
}

/** Other names of the same logos. */
const BRAND_ALIASES: Readonly<Record<string, string>> = {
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

/** A logo by its name; one of another product is blank until it has loaded. */
export function logoNamed(name: string): Logo | undefined {
  if (isOneOf(BRANDS, name)) {
    return { source: svgDataAddress(drawingOf(name)), color: IN_COLOR.has(name) }
  }
  return Object.hasOwn(PRODUCT_ICONS, name) ? PRODUCT_ICONS[name] : undefined
}

/** The logo name for a free text such as "Claude Code", or nothing. */
export function brandIconName(text: string | null | undefined): string | undefined {
  const name = (text ?? '').trim().toLowerCase().replaceAll(/\s+/g, '-')
  if (isOneOf(BRANDS, name)) return name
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
