/** The words for a terminal's status, which travels and is kept as an English code. */
import type { LocaleInput } from '@zarvo/ui/messages'
import { terminalMessages } from './messages/index.ts'

const EXITED = /^Exited \((-?\d+)(?:, signal (\S+))?\)$/

export function terminalStatusText(locale: LocaleInput, status: string): string {
  const texts = terminalMessages(locale).status
  const [, code, signal] = EXITED.exec(status) ?? []
  if (code !== undefined) return texts.exited(Number(code), signal)
  return Object.hasOwn(texts.codes, status)
    ? texts.codes[status as keyof typeof texts.codes]
    : status
}
