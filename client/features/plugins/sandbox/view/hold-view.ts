/** Shows a plugin's view in a frame of its own, and carries what it and the window may say to each other. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import type { ViewTheme } from '@zarvo/plugin-sdk/view-api'
import font from 'virtual:plugin-font'
import setup from 'virtual:plugin-view'
import { MEBIBYTE } from '../../gate/argument-bytes.ts'
import { weigh, type Weight } from '../excess.ts'
import { FLOOD, floodWatch, weightPacer } from '../flood.ts'
import { withoutHiddenTrees } from './closed-ways.ts'
import { viewPerson, viewSettings } from './settings.ts'

/** What a view may say to the window. */
const UP = new Set([
  'plugin-ui',
  'plugin-browser-request',
  'plugin-agent-browsers-request',
  'plugin-file-request',
  'plugin-file-icons-request',
  'plugin-tabler-icons-request',
  'plugin-web-link-request',
  'plugin-dictation-request',
  'plugin-ui-close',
  'plugin-ui-header',
  'plugin-ui-dock',
  'plugin-ui-dock-show',
  'plugin-ui-dock-act',
  'plugin-ui-section',
  'plugin-ui-sheet',
  'plugin-drag-start',
  'plugin-drag-end',
  'plugin-shortcut',
  'plugin-ui-end',
  'plugin-alive',
])

/** What the window may say to a view; its theme and its person are looked at on the way. */
const DOWN = new Set([
  'plugin-ui',
  'plugin-browser-response',
  'plugin-browser-event',
  'plugin-browser-page',
  'plugin-agent-browsers-response',
  'plugin-agent-browsers-event',
  'plugin-file-response',
  'plugin-file-change',
  'plugin-file-icons-response',
  'plugin-tabler-icons-response',
  'plugin-web-link-response',
  'plugin-web-link-change',
  'plugin-dictation-event',
  'plugin-header-action',
  'plugin-dock',
  'plugin-drag',
  'plugin-locale',
  'plugin-sheet-box',
  'plugin-alive',
])

/**
 * For views that look like the window, and stand on whatever lies behind them there. Whatever a page says
 * of its texts weighs more.
 */
const LOOK = `:root{--ed-ground:transparent}:where(body){color:var(--ed-foreground);font:400 var(--ed-ui-font-size)/1.5 var(--ed-font-sans)}:where(button,input,select,textarea){font:inherit}@font-face{font-family:Inter;font-weight:100 900;src:url(data:font/woff2;base64,${font})}`

export function holdView(message: JsonObject): void {
  const settings = viewSettings(message)
  const { channel, locale } = settings
  const frame = document.createElement('iframe')
  frame.title = 'Plugin interface'
  frame.setAttribute('sandbox', 'allow-scripts')

  let theme = settings.theme
  function adopt(given: ViewTheme | null): void {
    theme = given
    // Of another scheme than its frame, a document would get a white ground.
    const scheme = fieldsOf(given).colorScheme
    if (typeof scheme === 'string') document.documentElement.style.colorScheme = scheme
  }
  adopt(theme)

  const toView = (told: JsonObject) => frame.contentWindow?.postMessage({ ...told, channel }, '*')
  const toWindow = (told: JsonObject) => parent.postMessage({ ...told, channel }, '*')

  function hearWindow(told: JsonObject): void {
    const kind = String(told.kind)
    if (kind === 'plugin-theme' && theme) {
      adopt(told.theme as ViewTheme | null)
      toView(told)
    } else if (kind === 'plugin-person') {
      toView({ kind, person: viewPerson(told.person) })
    } else if (DOWN.has(kind)) {
      toView(told)
    }
  }

  const weightOf = (kind: string, told: JsonObject): Weight =>
    kind === 'plugin-ui' ? weigh(told.message) : weigh(told, MEBIBYTE)
  function end(reason: string): void {
    frame.remove()
    toWindow({ kind: 'plugin-ui-end', reason })
  }
  const isFlood = floodWatch(FLOOD.view)
  const pacer = weightPacer<{ told: JsonObject; weight: number }>(
    (weighed) => toWindow(weighed.told),
    () => end(FLOOD.reason),
  )
  function hearView(told: JsonObject): void {
    const kind = String(told.kind)
    const { weight, excess } = settings.core ? { weight: 0 } : weightOf(kind, told)
    const reason = !settings.core && isFlood() ? FLOOD.reason : excess
    if (reason !== undefined) return end(reason)
    // It may have changed while the view was loading.
    if (kind === 'plugin-ui-ready' && theme) toView({ kind: 'plugin-theme', theme })
    else if (UP.has(kind)) pacer.push({ told, weight })
  }

  addEventListener('message', ({ data, source }) => {
    const told = fieldsOf(data)
    if (told.channel !== channel) return
    if (source === parent) hearWindow(told)
    else if (source === frame.contentWindow) hearView(told)
  })

  // The window gives the focus back to its own frame, and nothing here would take keys.
  addEventListener('focus', () => setTimeout(() => frame.contentWindow?.focus()))
  // Two frames later what was loaded has been drawn.
  const drawn = () => toWindow({ kind: 'plugin-ui-painted' })
  const loaded = () => requestAnimationFrame(() => requestAnimationFrame(drawn))
  frame.addEventListener('load', loaded, { once: true })

  // Nothing in the settings can end the script that they stand in.
  const given = JSON.stringify(settings).replaceAll('<', '\\u003c')
  const look = theme ? `<style>${LOOK}</style>` : ''
  const head = `<meta charset="utf-8">${look}<script>{const viewSettings=${given};${setup}}</script>`
  frame.srcdoc = `<!doctype html><html lang="${locale}"><head>${head}</head><body>${withoutHiddenTrees(String(message.html))}</body></html>`
  document.body.append(frame)
  if (settings.dialog) frame.focus()
}
