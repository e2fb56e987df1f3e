/** Draws agents: soft bodies with two eyes, as SVG images, and their one-colour masks. */
import { svgDataAddress } from '../svg/index.ts'
import { CONTENT_COLOR_HEX, normalizeAgentLook, type AgentLook, type AgentShape } from './look.ts'
import { AGENT_SHAPE_ART, type Point } from './shapes.ts'

export type AgentExpression = 'open' | 'happy' | 'sleepy' | 'wink'

/** The eyes on the 128 by 128 grid; `distance` lies between their middle lines. */
const EYES = { width: 13, height: 28, distance: 32 } as const

export function agentEyeColor(color: AgentLook['color']): string {
  return color === 'yellow' ? '#1a1a1a' : '#fff'
}

/** An upright capsule, by its left edge and its middle line. */
function eyeCapsulePath(x: number, y: number): string {
  const radius = EYES.width / 2
  const side = EYES.height / 2 - radius
  const right = x + EYES.width
  return (
    `M${x} ${y - side}A${radius} ${radius} 0 0 1 ${right} ${y - side}` +
    `V${y + side}A${radius} ${radius} 0 0 1 ${x} ${y + side}Z`
  )
}

export function agentAvatarEyes(point: Point, expression: AgentExpression, color: string): string {
  const [left, right] = eyeCenters(point)
  const { width, height } = EYES
  const open = (x: number) =>
    `<path d="${eyeCapsulePath(x - width / 2, point.y)}" fill="${color}"/>`
  const happy = (x: number) => {
    const low = point.y + height * 0.14
    const reach = width * 0.7
    return (
      `<path d="M${x - reach} ${low}Q${x} ${point.y - height * 0.42} ${x + reach} ${low}" ` +
      `fill="none" stroke="${color}" stroke-width="${width * 0.6}" stroke-linecap="round"/>`
    )
  }
  const sleepy = (x: number) =>
    `<rect x="${x - width / 2}" y="${point.y - height * 0.05}" width="${width}" ` +
    `height="${height * 0.42}" rx="${width / 2.2}" fill="${color}"/>`

  if (expression === 'happy') return happy(left) + happy(right)
  if (expression === 'sleepy') return sleepy(left) + sleepy(right)
  if (expression === 'wink') return open(left) + happy(right)
  return open(left) + open(right)
}

/** The avatar's SVG. The view box trims the grid to what the bodies reach. */
export function agentAvatarSvg(
  stored: Partial<AgentLook>,
  expression: AgentExpression = 'open',
): string {
  const look = normalizeAgentLook(stored)
  const { body, eyes } = AGENT_SHAPE_ART[look.shape]
  const plush = look.finish === 'plush'
  const flat = `<path d="${body}" fill="${CONTENT_COLOR_HEX[look.color]}"/>`
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="6 8 116 112">' +
    `<defs>${SOFT_LIGHT}${GLOSS_BLUR}${SHADING}${plush ? FUR : ''}` +
    `<clipPath id="c"><path d="${body}"/></clipPath></defs>` +
    `<g filter="url(#v)">${plush ? `<g filter="url(#p)">${flat}</g>` : flat}</g>` +
    `<g clip-path="url(#c)"><path d="${body}" fill="url(#g)"/>` +
    `<ellipse cx="46" cy="38" rx="14" ry="8" fill="#fff" opacity="${plush ? 0.22 : 0.3}" ` +
    'filter="url(#h)" transform="rotate(-24 44 36)"/></g>' +
    `${agentAvatarEyes(eyes, expression, agentEyeColor(look.color))}</svg>`
  )
}

const images = new Map<string, string>()

/**
 * The avatar as an image for `EditorIcon`, with the icon name and colour that stand for it where
 * only one colour can be shown.
 */
export function agentLookImage(
  stored: Partial<AgentLook> | null | undefined,
  expression: AgentExpression = 'open',
): { image: { src: string }; name: string; style: { color: string } } {
  const look = normalizeAgentLook(stored)
  const key = `${look.shape}/${look.color}/${look.finish}/${expression}`
  let src = images.get(key)
  if (!src) {
    src = svgDataAddress(agentAvatarSvg(look, expression))
    images.set(key, src)
  }
  return {
    image: { src },
    name: `agent-${look.shape}`,
    style: { color: `var(--ed-content-${look.color})` },
  }
}

/** A shape in one colour, its eyes cut out. */
export function agentAvatarMask(shape: AgentShape): string {
  const { body, eyes } = AGENT_SHAPE_ART[shape]
  const holes = eyeCenters(eyes).map((x) => eyeCapsulePath(x - EYES.width / 2, eyes.y))
  return svgDataAddress(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 128 128">' +
      `<path fill-rule="evenodd" d="${body}${holes.join('')}"/></svg>`,
  )
}

function eyeCenters({ x }: Point): [left: number, right: number] {
  return [x - EYES.distance / 2, x + EYES.distance / 2]
}

/** Shade along the lower right and light along the upper left, from the body's own blurred edge. */
const SOFT_LIGHT =
  '<filter id="v" x="-10%" y="-10%" width="120%" height="120%">' +
  '<feGaussianBlur in="SourceAlpha" stdDeviation="10" result="b"/>' +
  rim({ dx: -4, dy: -13, color: '#000', opacity: 0.34, result: 'shade' }) +
  rim({ dx: 3, dy: 8, color: '#fff', opacity: 0.16, result: 'light' }) +
  '<feMerge><feMergeNode in="SourceGraphic"/><feMergeNode in="shade"/>' +
  '<feMergeNode in="light"/></feMerge></filter>'

function rim(edge: {
  dx: number
  dy: number
  color: string
  opacity: number
  result: string
}): string {
  return (
    `<feOffset in="b" dx="${edge.dx}" dy="${edge.dy}"/>` +
    '<feComposite in="SourceAlpha" operator="arithmetic" k2="1" k3="-1" result="r"/>' +
    `<feFlood flood-color="${edge.color}" flood-opacity="${edge.opacity}"/>` +
    `<feComposite in2="r" operator="in" result="${edge.result}"/>`
  )
}

const GLOSS_BLUR = '<filter id="h"><feGaussianBlur stdDeviation="6"/></filter>'

const SHADING =
  '<linearGradient id="g" x1="0" y1="0" x2=".35" y2="1">' +
  '<stop offset="0" stop-color="#fff" stop-opacity=".14"/>' +
  '<stop offset=".55" stop-color="#fff" stop-opacity="0"/>' +
  '<stop offset="1" stop-color="#000" stop-opacity=".1"/></linearGradient>'

/** Ruffles the body's edge with noise and lights a second, finer noise as fur. */
const FUR =
  '<filter id="p" x="-12%" y="-12%" width="124%" height="124%">' +
  '<feTurbulence type="fractalNoise" baseFrequency=".55" numOctaves="2" seed="4" result="n"/>' +
  '<feDisplacementMap in="SourceGraphic" in2="n" scale="5" xChannelSelector="R" ' +
  'yChannelSelector="G" result="d"/>' +
  '<feTurbulence type="fractalNoise" baseFrequency=".95" numOctaves="3" seed="9"/>' +
  '<feDiffuseLighting surfaceScale="1.5" diffuseConstant="1.2" lighting-color="#fff">' +
  '<feDistantLight azimuth="235" elevation="58"/></feDiffuseLighting>' +
  '<feComposite in2="d" operator="arithmetic" k1="1.1"/>' +
  '<feComposite in2="d" operator="in"/></filter>'
