/*
 * Runs the start-up gate and the boot screen on fake timers, so that deadlines and fades pass
 * without real waiting. The gate is checked one millisecond before and exactly at the moment it
 * should open; the boot screen and the kept colours are checked through the document and local
 * storage.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createGate, rememberAppearance, reveal, status } from './index.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const after = (time: number, fails = false) =>
  new Promise<void>((resolve, reject) => setTimeout(() => (fails ? reject() : resolve()), time))

it('opens when every task has ended, and names the oldest one still running', async () => {
  const labels: (string | undefined)[] = []
  const opened = vi.fn()
  const gate = createGate({ deadline: 15_000, changed: (label) => labels.push(label) })
  gate.track('plugins', after(2000))
  // This one rejects at 5000, which has to count as an end just as success does.
  gate.track('desks', after(5000, true))
  void gate.settled().then(opened)
  await vi.advanceTimersByTimeAsync(4999)
  expect(opened).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(opened).toHaveBeenCalled()
  // Both `track` calls and `settled` report 'plugins', the oldest; its end at 2000 leaves 'desks',
  // and the end of that at 5000 leaves nothing.
  expect(labels).toEqual(['plugins', 'plugins', 'plugins', 'desks', undefined])
})

it('opens at its deadline while a task still runs', async () => {
  const opened = vi.fn()
  const gate = createGate({ deadline: 15_000 })
  gate.track('slow', new Promise(() => undefined))
  // A minute, four times the deadline, passes first without effect, since the deadline counts from
  // `settled`.
  await vi.advanceTimersByTimeAsync(60_000)
  void gate.settled().then(opened)
  await vi.advanceTimersByTimeAsync(14_999)
  expect(opened).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(opened).toHaveBeenCalled()
  expect(gate.pending()).toBe('slow')
})

it('fades the boot screen out once', async () => {
  document.body.innerHTML = '<div id="boot"><p id="boot-status"></p></div>'
  status('Getting your content ready…')
  expect(document.getElementById('boot-status')?.textContent).toBe('Getting your content ready…')
  const shown = reveal()
  expect(document.getElementById('boot')?.hasAttribute('data-done')).toBe(true)
  await vi.advanceTimersByTimeAsync(150)
  await shown
  // With the element gone, a second call skips the fade and its timer, so it resolves without
  // advancing the clock.
  await reveal()
  expect(document.getElementById('boot')).toBeNull()
})

it('keeps the colours of the theme for the next boot screen', () => {
  const { style } = document.documentElement
  style.cssText = '--ed-background: #000; --ed-muted-foreground: #999; --ed-foreground: #fff'
  rememberAppearance()
  const kept = localStorage.getItem('zarvo:boot-appearance') ?? ''
  expect(JSON.parse(kept)).toEqual({ background: '#000', foreground: '#999', highlight: '#fff' })
  style.cssText = ''
})
