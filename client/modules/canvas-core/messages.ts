/** The names of the places where a connection attaches. */
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Just 0 and 1 get the outer words; another offset, be it 0.5 or 0.25, gets the middle one.
 */
const height = (offset: number, [top, middle, bottom]: [string, string, string]) => {
  if (offset === 0) return top
  return offset === 1 ? bottom : middle
}

export const canvasCoreMessages = defineMessages({
  'en-US': {
    handle: (side: 'left' | 'right', offset: number) =>
      `${height(offset, ['Top', 'Middle', 'Bottom'])} ${side}`,
  },
  'pt-BR': {
    // The side needs words of its own here, while English prints its key.
    handle: (side: 'left' | 'right', offset: number) =>
      `${height(offset, ['Superior', 'Centro', 'Inferior'])} ${side === 'left' ? 'esquerdo' : 'direito'}`,
  },
})
