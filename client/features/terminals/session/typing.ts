/** What the person's keys come to, on a keyboard, on a keypad beside the view or on a touch screen. */
import type { Terminal } from '@xterm/xterm'
import { KeyboardEdits } from '@zarvo/modules/terminal-protocol'
import { isCoarsePointer } from '../terminal-keyboard.ts'
import { keySequence, withAlt, withControl } from '../terminal-keys.ts'

export interface Modifiers {
  ctrl: boolean
  alt: boolean
}

export interface TypingOwner {
  push: (data: string) => void
  /** The keypad's Ctrl and Alt, which are let go of by this. */
  takeModifiers: () => Modifiers
}

/** What a touch keyboard's key reports while it puts a word together. */
const COMPOSING_KEY = 229

export function createTyping(emulator: Terminal, { push, takeModifiers }: TypingOwner) {
  const edits = new KeyboardEdits()
  const field = emulator.textarea
  const ended = new AbortController()

  function type(data: string): void {
    if ([...data].length !== 1) return push(data)
    const { ctrl, alt } = takeModifiers()
    const held = ctrl ? withControl(data) : data
    push(alt ? withAlt(held) : held)
  }

  /** What stands in the field is no longer what the keyboard may correct. */
  function forget(): void {
    if (field) field.value = ''
    edits.reset()
  }

  function onEdit(event: Event): void {
    if (!field || event.target !== field || !isCoarsePointer()) return
    event.stopPropagation()
    if (event.type === 'beforeinput') edits.before(field.value)
    if (event.type === 'compositionend') type(edits.end(field.value))
    if (event.type === 'input') {
      const { inputType, data } = event as InputEvent
      const isComposing = inputType === 'insertCompositionText'
      type(edits.after(field.value, isComposing ? (data ?? '') : undefined))
    }
  }
  // Before the emulator hears of them, which would send the text a second time.
  for (const name of [
    'beforeinput',
    'input',
    'compositionstart',
    'compositionupdate',
    'compositionend',
  ]) {
    const options = { capture: true, signal: ended.signal }
    emulator.element?.parentElement?.addEventListener(name, onEdit, options)
  }

  return {
    type,
    forget,
    key(name: string): void {
      const modifiers = takeModifiers()
      forget()
      const applicationCursor = emulator.modes.applicationCursorKeysMode
      push(keySequence(name, { applicationCursor, ...modifiers }))
    },
    /** Whether a key press arrives as an edit of the field. */
    isEdit: ({ keyCode, key }: KeyboardEvent): boolean =>
      isCoarsePointer() &&
      (keyCode === COMPOSING_KEY || (key === 'Backspace' && (field?.selectionStart ?? 0) > 0)),
    dispose: () => ended.abort(),
  }
}

export type Typing = ReturnType<typeof createTyping>
