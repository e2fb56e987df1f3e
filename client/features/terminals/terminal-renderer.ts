/**
 * Draws a terminal with the graphics processor while it can be seen. A page may hold only so many
 * drawing contexts, and loses the oldest when it asks for more; the emulator's own drawing always works.
 */
import { WebglAddon } from '@xterm/addon-webgl'
import type { Terminal } from '@xterm/xterm'

/** Answers how to stop. The emulator and its screen stay. */
export function terminalRenderer(
  emulator: Pick<Terminal, 'loadAddon'>,
  surface: HTMLElement,
): () => void {
  let end = () => {}
  let isLost = false

  function load(): void {
    let addon: WebglAddon | undefined
    end = () => {
      end = () => {}
      addon?.dispose()
      surface.dataset['renderer'] = 'dom'
    }
    try {
      addon = new WebglAddon()
      addon.onContextLoss(() => {
        isLost = true
        end()
      })
      emulator.loadAddon(addon)
      surface.dataset['renderer'] = 'webgl'
    } catch {
      isLost = true
      end()
    }
  }

  surface.dataset['renderer'] = 'dom'
  const observer = new IntersectionObserver((entries) => {
    const isSeen = entries.at(-1)?.isIntersecting === true
    const isLoaded = surface.dataset['renderer'] === 'webgl'
    if (isSeen && !isLoaded && !isLost) load()
    else if (!isSeen && isLoaded) end()
  })
  observer.observe(surface)
  return () => {
    observer.disconnect()
    end()
  }
}
