import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { focusWhenReady } from './focus-when-ready.ts'

let button: HTMLButtonElement

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame'] })
  button = document.body.appendChild(document.createElement('button'))
})

afterEach(() => {
  vi.useRealTimers()
  button.remove()
})

/** Accepts the focus at the given attempt. */
function focusAt(attempt: number) {
  return vi.fn((element: HTMLElement) => {
    if (--attempt === 0) element.focus()
  })
}

function frames(count: number) {
  for (let frame = 0; frame < count; frame++) vi.advanceTimersToNextFrame()
}

test('an element gets the focus as soon as it accepts it', () => {
  const focus = focusAt(4)
  focusWhenReady(() => button, focus)
  frames(10)
  expect(focus).toHaveBeenCalledTimes(4)
  expect(document.activeElement).toBe(button)
})

test('an element that never accepts it is tried 31 times', () => {
  const focus = focusAt(Infinity)
  focusWhenReady(() => button, focus)
  frames(60)
  expect(focus).toHaveBeenCalledTimes(31)
})

test('a key press ends the attempts', () => {
  const focus = focusAt(4)
  focusWhenReady(() => button, focus)
  window.dispatchEvent(new Event('keydown'))
  frames(10)
  expect(focus).toHaveBeenCalledTimes(1)
})
