/** The person's screen, as far as a page of the browser can tell: one display. */
import type { Page } from 'playwright-core'

let workArea: Electron.Rectangle = { x: 0, y: 0, width: 1920, height: 1080 }

export async function readScreen(page: Page): Promise<void> {
  workArea = await page.evaluate(`({
    x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight,
  })`)
}

let cursor: Electron.Point = { x: 0, y: 0 }

/** Only pages hear of the cursor, and tell where it was with whatever they say. */
export function cursorMoved(place: Electron.Point): void {
  cursor = place
}

const display = () => ({ id: 0, bounds: workArea, workArea })

export const screen = {
  getPrimaryDisplay: display,
  getAllDisplays: () => [display()],
  getDisplayMatching: (_area: Electron.Rectangle) => display(),
  getDisplayNearestPoint: (_point: Electron.Point) => display(),
  getCursorScreenPoint: (): Electron.Point => cursor,
}
