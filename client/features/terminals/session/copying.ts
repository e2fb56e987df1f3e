/** Copies from a terminal, and pastes into it. */
import type { Terminal } from '@xterm/xterm'
import { TERMINAL_UPLOAD_TYPES } from '@zarvo/contracts/daemon'
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { accepted, type TerminalBridge } from './bridge.ts'

export interface CopyingOwner {
  bridge: () => TerminalBridge
  subscription: () => TerminalSubscription | undefined
  copyFailed: () => void
  report: (failure: unknown) => void
}

const PLATFORM = navigator.userAgent
export const isMac = /Mac OS X|Macintosh/.test(PLATFORM)
const isWindows = PLATFORM.includes('Windows')

/** Whether a key press means to copy; only Windows uses the key that interrupts a program. */
export function copyKey(
  { key, ctrlKey, shiftKey, altKey, metaKey }: KeyboardEvent,
  onWindows = isWindows,
): 'copy' | 'copy-and-clear' | undefined {
  if (key.toLowerCase() !== 'c') return undefined
  if ((ctrlKey && shiftKey) || metaKey) return 'copy'
  return onWindows && ctrlKey && !altKey ? 'copy-and-clear' : undefined
}

/** Whether the browser is to paste. Elsewhere this key belongs to the program, and others paste. */
export function isPasteKey(
  { key, ctrlKey, shiftKey, altKey, metaKey }: KeyboardEvent,
  onWindows = isWindows,
): boolean {
  return onWindows && key.toLowerCase() === 'v' && ctrlKey && !shiftKey && !altKey && !metaKey
}

export function createCopying(emulator: Terminal, owner: CopyingOwner) {
  async function copy(text: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(text)
    } catch {
      owner.copyFailed()
    }
  }

  /** With an Escape in it, a text could end the paste for the program, and run what follows. */
  function pasteText(text: string): void {
    const harmless = text.replaceAll('\x1b', '')
    if (harmless) emulator.paste(harmless)
  }

  async function pasteItem(item: ClipboardItem): Promise<boolean> {
    const { attachImage } = owner.bridge()
    const subscription = owner.subscription()
    const type = item.types.find((name) => Object.hasOwn(TERMINAL_UPLOAD_TYPES, name))
    if (type && attachImage && subscription) {
      const data = new Uint8Array(await (await item.getType(type)).arrayBuffer())
      pasteText(`${await accepted(attachImage(subscription, { type, data }))} `)
      return true
    }
    if (!item.types.includes('text/plain')) return false
    pasteText(await (await item.getType('text/plain')).text())
    return true
  }

  async function readItems(): Promise<ClipboardItems | undefined> {
    try {
      return await navigator.clipboard.read()
    } catch {
      return undefined
    }
  }

  return {
    copy,
    pasteText,
    copySelection(): void {
      const text = emulator.getSelection()
      if (text) void copy(text)
    },
    async paste(): Promise<void> {
      try {
        const items = await readItems()
        if (!items) return pasteText(await navigator.clipboard.readText())
        for (const item of items) {
          if (await pasteItem(item)) return
        }
      } catch (failure) {
        owner.report(failure)
      }
    },
  }
}
