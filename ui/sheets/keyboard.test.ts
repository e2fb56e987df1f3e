import { afterEach, expect, test, vi } from 'vitest'
import { followKeyboard } from './keyboard.ts'

const root = document.documentElement

afterEach(() => vi.unstubAllGlobals())

test('sheets learn how much of the screen the keyboard takes, on phones only', async () => {
  const viewport = Object.assign(new EventTarget(), { height: 800, offsetTop: 0 })
  vi.stubGlobal('visualViewport', viewport)
  vi.stubGlobal('innerHeight', 800)
  // Resizes the viewport as a keyboard would and returns what the root then carries.
  const heightAt = (height: number) => {
    viewport.height = height
    viewport.dispatchEvent(new Event('resize'))
    return [
      root.hasAttribute('data-keyboard'),
      root.style.getPropertyValue('--ed-keyboard-inset'),
      root.style.getPropertyValue('--ed-visible-height'),
    ]
  }
  const stop = followKeyboard()
  expect(heightAt(500)).toEqual([false, '', ''])
  root.setAttribute('data-sheets', '')
  // 800 - 500 leaves 300px for the keyboard. At 744 the gap is only 56, too little to count.
  expect(heightAt(500)).toEqual([true, '300px', '500px'])
  // The browser's own bar comes and goes by less than any keyboard.
  expect(heightAt(744)).toEqual([false, '', ''])
  stop()
  expect(heightAt(500)).toEqual([false, '', ''])
  // The root is shared by the whole document, so the mark is taken off again.
  root.removeAttribute('data-sheets')
})
