import type { DesktopTerminals } from '../daemon-bridge/index.ts'
import { webTerminals } from './web-terminals.ts'

let web: DesktopTerminals | undefined

/** The terminals of this computer, through the shell or over the local web bridge. */
export function terminalBridge(): DesktopTerminals {
  return window.zarvo?.terminal ?? (web ??= webTerminals())
}
