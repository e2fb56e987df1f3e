/** The page of `bench/diff.ts`: opens the changes of a file, and scrolls through them. */
import { DiffFile } from '@zarvo/ui/diff'
import '@zarvo/ui/theme/index.css'
import { createApp, h } from 'vue'
import { longDiff } from '../../ui/gallery/groups/diff-samples.ts'

declare global {
  interface Window {
    /** Opens a diff of so many lines in place of the last one, and waits until lines are drawn. */
    openDiff(lines: number): Promise<void>
    /** Scrolls on by so many pixels in each frame. */
    scrollDiff(frames: number, pixels: number): Promise<void>
  }
}

const list = document.body.appendChild(document.createElement('div'))
list.style.cssText = 'height: 100vh; overflow: auto'
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve))
const file = { path: 'paint.ts', status: { code: 'M', label: 'Modified' }, language: 'typescript' }
let app: ReturnType<typeof createApp> | undefined

window.openDiff = async (lines) => {
  app?.unmount()
  const text = longDiff(lines)
  app = createApp(() =>
    h(DiffFile, { ...file, layout: 'unified', numbers: true, load: () => text }),
  )
  app.mount(list)
  while (!list.querySelector('.diff-line')) await frame()
  await frame()
}

window.scrollDiff = async (frames, pixels) => {
  for (let index = 0; index < frames; index += 1) {
    list.scrollTop += pixels
    await frame()
  }
}
