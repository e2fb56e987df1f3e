/** The ways in which a file or a card shows its content. Which one does what is its editor's matter. */
import { useMessages } from '@zarvo/ui/messages'
import { computed, type ComputedRef } from 'vue'
import { uiKitMessages } from '../messages/index.ts'

export type FileMode = 'source' | 'reading' | 'preview' | 'split'
export type MarkdownMode = 'live' | 'source' | 'reading'
export type MermaidMode = 'preview' | 'split' | 'source'

export interface ModeOption<Mode extends string> {
  value: Mode
  label: string
}

export function useModeOptions<Mode extends FileMode | MarkdownMode>(
  modes: () => readonly Mode[],
): ComputedRef<ModeOption<Mode>[]> {
  const texts = useMessages(uiKitMessages)
  return computed(() =>
    modes().map((value) => ({ value, label: texts.value.liveSourceModes[value] })),
  )
}
