/** The terminal emulator in a view's surface, with the window's font and colours. */
import { FitAddon } from '@xterm/addon-fit'
import { Unicode11Addon } from '@xterm/addon-unicode11'
import { type ITerminalOptions, Terminal } from '@xterm/xterm'
import { terminalTheme, themeSnapshot } from '@zarvo/ui/theme'

const SCROLLBACK = 5000
/** Of the font's own height: 1.4 of its size. */
const LINE_HEIGHT = 1.2
/** Programs choose colours without knowing the theme; what they write must be read in any. */
const CONTRAST = 4.5

export function fontOf(surface: HTMLElement) {
  const style = getComputedStyle(surface)
  return {
    fontFamily: style.getPropertyValue('--ed-font-mono').trim() || 'monospace',
    fontSize: Number.parseFloat(style.fontSize),
  }
}

/** Widths are measured once: the font must be there before the emulator is. */
export async function loadFont(surface: HTMLElement): Promise<void> {
  const { fontFamily, fontSize } = fontOf(surface)
  await document.fonts.load(`${fontSize}px ${fontFamily}`).catch(() => undefined)
}

export function openEmulator(surface: HTMLElement, options: ITerminalOptions) {
  const emulator = new Terminal({
    ...fontOf(surface),
    lineHeight: LINE_HEIGHT,
    minimumContrastRatio: CONTRAST,
    cursorBlink: true,
    cursorInactiveStyle: 'outline',
    scrollback: SCROLLBACK,
    disableStdin: true,
    macOptionClickForcesSelection: true,
    theme: terminalTheme(themeSnapshot()),
    // Only for as long as it takes to choose the widths of characters that programs count with.
    allowProposedApi: true,
    linkHandler: {
      activate: (_, address) => void window.open(address, '_blank', 'noopener,noreferrer'),
    },
    ...options,
  })
  emulator.loadAddon(new Unicode11Addon())
  emulator.unicode.activeVersion = '11'
  emulator.options.allowProposedApi = false
  const fit = new FitAddon()
  emulator.loadAddon(fit)
  leaveQueries(emulator)
  emulator.open(surface)
  showCursor(emulator)
  return { emulator, fit }
}

/** The emulator draws no cursor before the first focus: it is told of one that nobody gave. */
function showCursor({ textarea }: Terminal): void {
  textarea?.dispatchEvent(new FocusEvent('focus'))
  textarea?.dispatchEvent(new FocusEvent('blur'))
}

/**
 * What programs ask of a terminal the host answers, once. An emulator that answered too would type its
 * answer into the program, for each view that is open.
 */
function leaveQueries({ parser }: Terminal): void {
  const consume = () => true
  for (const query of [
    { final: 'c' },
    { prefix: '>', final: 'c' },
    { prefix: '=', final: 'c' },
    { prefix: '>', final: 'q' },
    { prefix: '?', final: 'u' },
    { final: 'n' },
    { prefix: '?', final: 'n' },
    { intermediates: '$', final: 'p' },
    { prefix: '?', intermediates: '$', final: 'p' },
  ]) {
    parser.registerCsiHandler(query, consume)
  }
  parser.registerCsiHandler(
    { final: 't' },
    ([report]) => Number(report) >= 14 && Number(report) <= 21,
  )
  parser.registerDcsHandler({ intermediates: '$', final: 'q' }, consume)
  for (const color of [4, 10, 11, 12]) {
    parser.registerOscHandler(color, (text) => text.includes('?'))
  }
}
