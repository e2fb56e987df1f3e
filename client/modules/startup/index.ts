/**
 * The interface's side of the hand-off from the boot screen: what start-up waits for is written
 * into it, and once the interface stands it fades out and the shell shows the window.
 */
export { createGate, type StartupGate, type StartupGateOptions } from './gate.ts'

const APPEARANCE_KEY = 'zarvo:boot-appearance'
const FADE = 150

/** Tells the person what start-up is waiting for. */
export function status(text: string): void {
  const element = document.getElementById('boot-status')
  if (element) element.textContent = text
}

/** Fades the boot screen out over the rendered interface and asks the shell to show the window. */
export async function reveal(): Promise<void> {
  const boot = document.getElementById('boot')
  if (boot) {
    boot.setAttribute('data-done', '')
    // A timer, not the end of the transition: a hidden window runs no animations.
    await new Promise((resolve) => setTimeout(resolve, FADE))
    boot.remove()
  }
  for (const name of ['background', 'foreground', 'highlight']) {
    document.documentElement.style.removeProperty(`--boot-${name}`)
  }
  window.zarvo?.windowReady()
}

/** Keeps the applied theme's colours, so that the next boot screen paints in them. */
export function rememberAppearance(): void {
  const style = getComputedStyle(document.documentElement)
  const token = (name: string) => style.getPropertyValue(name).trim()
  const colours = {
    background: token('--ed-background'),
    foreground: token('--ed-muted-foreground'),
    highlight: token('--ed-foreground'),
  }
  try {
    localStorage.setItem(APPEARANCE_KEY, JSON.stringify(colours))
  } catch {
    // The next boot screen paints in the colours kept before.
  }
}
