/*
 * Checks which speech events reach a view and when a dictation is cut off. A fake recognizer
 * stands in for the browser's own, so a test speaks through `say` and reads from `told` what was
 * posted to the view. The fakes are kept in one list in the order of their starts, which is how a
 * test addresses an earlier or a later dictation.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useDictation } from './dictation.ts'
import type { ViewPort } from './port.ts'

interface Recognition {
  onend?(): void
  onresult?(event: object): void
  stop: ReturnType<typeof vi.fn>
}

const made: Recognition[] = []
const say = (place: number, transcript: string) =>
  made[place]?.onresult?.({ results: [{ 0: { transcript }, isFinal: true }] })

beforeEach(() => {
  // Emptied in place, so that index 0 is again the first recognizer of the running test.
  made.length = 0
  vi.stubGlobal(
    'webkitSpeechRecognition',
    class {
      start = vi.fn()
      stop = vi.fn()
      abort = vi.fn()
      constructor() {
        made.push(this)
      }
    },
  )
})
afterEach(() => void vi.unstubAllGlobals())

/** A view that dictates, as far as it may, and what it was told. */
function open(isAllowed = true) {
  const told: unknown[] = []
  const revokes = new Set<() => void>()
  // Hands back a function that takes the entry out again, so the size of `revokes` tells whether a
  // dictation is still tracked.
  const trackViewResource = (_plugin: string, _view: string, revoke: () => void) => {
    revokes.add(revoke)
    return () => revokes.delete(revoke)
  }
  const port = {
    manager: { trackViewResource },
    props: { pluginId: 'zarvo.agent', viewId: 'ask' },
    post: ({ session, event }: { session?: number; event?: unknown }) =>
      told.push([session, event]),
  } as unknown as ViewPort
  // `onScopeDispose` needs an active scope, which a component would otherwise give.
  const { request } = effectScope().run(() => useDictation(port, isAllowed))!
  return { told, revokes, request }
}

test('only the dictation that a view began last reaches it', () => {
  const { told, revokes, request } = open()
  request({ command: 'start', session: 1 })
  request({ command: 'start', session: 2 })
  say(0, 'first')
  say(1, 'second')
  request({ command: 'stop', session: 1 })
  expect(made[1]?.stop).not.toHaveBeenCalled()
  request({ command: 'stop', session: 2 })
  made[1]?.onend?.()
  expect(told).toEqual([
    [2, { type: 'text', text: 'second', final: true }],
    [2, { type: 'end' }],
  ])
  expect(revokes.size).toBe(0)
})

test('a dictation ends with its plugin, and where there can be none it ends at once', () => {
  const { told, revokes, request } = open()
  request({ command: 'start', session: 1 })
  for (const revoke of revokes) revoke()
  say(0, 'late')
  expect([told, revokes.size]).toEqual([[], 0])

  const without = open(false)
  without.request({ command: 'start', session: 0.5 })
  // 0.5 is no whole number and gets no answer at all, so `told` holds the end of 7 alone.
  without.request({ command: 'start', session: 7 })
  expect(without.told).toEqual([[7, { type: 'end', error: 'unavailable' }]])
})
