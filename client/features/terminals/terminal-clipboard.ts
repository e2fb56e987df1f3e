/** What programs copy reaches the clipboard of whoever looks at them; what they ask for, they never get. */
import type { IDisposable, Terminal } from '@xterm/xterm'

const CLIPBOARD = 52

export function followClipboard(
  { parser }: Pick<Terminal, 'parser'>,
  copy: (text: string) => void,
): IDisposable {
  return parser.registerOscHandler(CLIPBOARD, (request) => {
    const text = copiedText(request)
    if (text) copy(text)
    return true
  })
}

function copiedText(request: string): string | undefined {
  const [, data] = /^[cpqs0-7]*;([^]+)$/.exec(request) ?? []
  if (data === undefined || data === '?') return undefined
  try {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return undefined
  }
}
