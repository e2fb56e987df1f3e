/** What the emulator keeps to itself. It is looked up by name, and the tests of screens watch over it. */

import type { Terminal as Emulator } from '@xterm/headless'

export interface Inner {
  coreService: {
    isCursorHidden: boolean
    decPrivateModes: { cursorStyle?: 'block' | 'underline' | 'bar'; cursorBlink?: boolean }
  }
  coreMouseService: { activeEncoding: string }
  buffer: { x: number; y: number; scrollTop: number; scrollBottom: number }
  _charsetService: { charset?: Record<string, string> }
  _inputHandler: {
    /** Reads at once what the emulator itself would read later, for as long as it likes. */
    parse(output: Uint8Array): void
    _parser: { currentState: number }
  }
}

export function innerOf(emulator: Emulator): Inner {
  return (emulator as unknown as { _core: Inner })._core
}
