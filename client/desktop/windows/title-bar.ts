/** Fits the window's own buttons to the title bar that the page draws. */
import type { BrowserWindow } from 'electron'

/**
 * Six digits exactly: neither the short form nor one with transparency passes.
 */
const COLOR = /^#[0-9a-f]{6}$/i

export function applyTitleBar(window: BrowserWindow, report: unknown): void {
  if (typeof report !== 'object' || report === null) return
  const { color, symbolColor, height } = report as Record<string, unknown>
  // The page measures before zoom and the window after it: 40 at a zoom of 1.25 gives 50. Heights
  // outside 24 to 80 are brought to the nearer end first.
  const pixels =
    typeof height === 'number' && Number.isFinite(height)
      ? Math.round(Math.min(80, Math.max(24, height)) * window.webContents.getZoomFactor())
      : undefined

  if (process.platform === 'darwin') {
    // A height of 36 gives y = 11, where the main window first puts its buttons.
    if (pixels) window.setWindowButtonPosition({ x: 14, y: Math.round((pixels - 14) / 2) })
  } else if (isColor(color) && isColor(symbolColor)) {
    window.setTitleBarOverlay({ color, symbolColor, ...(pixels && { height: pixels }) })
  }
}

function isColor(value: unknown): value is string {
  return typeof value === 'string' && COLOR.test(value)
}
