/*
 * Runs the capture processor without an audio thread, on stubbed globals.
 */
import { expect, test, vi } from 'vitest'

test('render quanta become whole frames, with nothing lost between them', async () => {
  const postMessage = vi.fn<(frame: Float32Array) => void>()
  const registerProcessor = vi.fn()
  vi.stubGlobal('registerProcessor', registerProcessor)
  vi.stubGlobal(
    'AudioWorkletProcessor',
    class {
      port = { postMessage }
    },
  )
  // Imported only now, because the module extends and calls those globals as it loads.
  const { ZarvoCapture } = await import('./capture-worklet.ts')
  expect(registerProcessor).toHaveBeenCalledWith('zarvo-capture', ZarvoCapture)
  const capture = new ZarvoCapture()

  // An input without channels yields no frame but keeps the processor alive.
  expect(capture.process([[]])).toBe(true)
  let sample = 0
  // 25 × 128 is 3200 samples, two frames; the thirteenth quantum straddles their border.
  for (let quantum = 0; quantum < 25; quantum += 1) {
    capture.process([[Float32Array.from({ length: 128 }, () => sample++)]])
  }
  const frames = postMessage.mock.calls.map(([frame]) => frame)
  expect(frames.map((frame) => [frame.length, frame[0], frame.at(-1)])).toEqual([
    [1600, 0, 1599],
    [1600, 1600, 3199],
  ])
})
