/**
 * The window has no title bar of the system's: the page draws its own, and the system's buttons lie
 * over it. They keep the colours of the theme and the height of the page's header.
 */
import type { TitleBarReport } from '@zarvo/contracts/daemon/shell'

let header: HTMLElement | undefined
let lastSent = ''

/** Tells the shell what the buttons should look like, when that has changed. */
export function sync(): void {
  if (!window.zarvo) return
  const style = getComputedStyle(document.documentElement)
  const report: TitleBarReport = {
    color: hex(style.getPropertyValue('--ed-background').trim(), '#f7f7f7'),
    symbolColor: hex(style.getPropertyValue('--ed-foreground').trim(), '#313131'),
    ...(header?.isConnected && { height: header.clientHeight }),
  }
  const text = JSON.stringify(report)
  if (text === lastSent) return
  lastSent = text
  window.zarvo.setTitleBar(report)
}

/** Keeps the buttons as high as a header, until the returned function is called. */
export function follow(element: HTMLElement): () => void {
  header = element
  // A window that is still hidden gets no sizes from the observer.
  sync()
  const observer = new ResizeObserver(sync)
  observer.observe(element)
  return () => {
    observer.disconnect()
    if (header === element) header = undefined
  }
}

let pixel: CanvasRenderingContext2D | null | undefined

/** A colour in any notation as `#rrggbb`, without its opacity; the fallback when it is none. */
export function hex(color: string, fallback: string): string {
  pixel ??= onePixel()
  if (!pixel || !color) return fallback
  pixel.clearRect(0, 0, 1, 1)
  // A colour that cannot be read leaves the one set before.
  pixel.fillStyle = fallback
  pixel.fillStyle = color
  pixel.fillRect(0, 0, 1, 1)
  const [red = 0, green = 0, blue = 0] = pixel.getImageData(0, 0, 1, 1).data
  return `#${[red, green, blue].map((channel) => channel.toString(16).padStart(2, '0')).join('')}`
}

function onePixel(): CanvasRenderingContext2D | null {
  const canvas = document.createElement('canvas')
  canvas.width = 1
  canvas.height = 1
  return canvas.getContext('2d', { willReadFrequently: true })
}
