/*
 * Plays the browser's part in a dictation: a fake recognition class is put on the global object,
 * and the tests call its handlers as a browser would. What the dictation tells its listener is
 * shortened into `events`, whose order is compared as a whole. Since a dictation can start a new
 * recognition for the next phrase, tests speak to `Recognizer.latest` or hold on to an older one
 * to show that it is ignored.
 */
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import { dictationAvailable, startDictation, type DictationEvent } from './index.ts'

/** Recognitions that a test speaks to; the latest one is listening. */
class Recognizer {
  static made: Recognizer[] = []
  static get latest() {
    return Recognizer.made.at(-1)!
  }
  onresult?: (event: { results: unknown }) => void
  onerror?: (event: { error: string }) => void
  onend?: () => void
  constructor() {
    Recognizer.made.push(this)
  }
  start = vi.fn()
  stop = vi.fn()
  abort = vi.fn()
  /** Hears a phrase: what stands, then what may change. */
  hear(confirmed: string, tentative = '') {
    // Mimics a browser result: the best transcript sits at index 0, beside the flag that tells
    // standing words from changeable ones.
    const result = (transcript: string, isFinal: boolean) => ({ 0: { transcript }, isFinal })
    this.onresult?.({ results: [result(confirmed, true), result(tentative, false)] })
  }
  fail(error: string) {
    this.onerror?.({ error })
    this.onend?.()
  }
}

let events: unknown[]
/**
 * A text becomes a pair such as ['bom', false]; an end becomes its error, or 'end' without one.
 */
const listener = (event: DictationEvent) =>
  events.push(event.type === 'end' ? (event.error ?? 'end') : [event.text, event.final])

beforeEach(() => {
  events = []
  Recognizer.made = []
  vi.stubGlobal('webkitSpeechRecognition', Recognizer)
})
afterEach(() => void vi.unstubAllGlobals())

it('goes on from phrase to phrase until a silence', () => {
  startDictation('pt-BR', listener)
  const first = Recognizer.latest
  first.hear('', 'bom ')
  first.hear(' bom dia ')
  first.onend?.()
  // The first recognition is no longer the current one, so its words are dropped.
  first.hear('late')
  Recognizer.latest.hear('a todos')
  Recognizer.latest.onend?.()
  // The third recognition heard nothing, but earlier phrases exist, so this silence is a normal
  // end and not an error.
  Recognizer.latest.fail('no-speech')
  expect(events).toEqual([['bom', false], ['bom dia', true], ['bom dia a todos', true], 'end'])
  expect(Recognizer.made).toHaveLength(3)
})

it('waits for the last words when it is stopped', () => {
  const dictation = startDictation('en-US', listener)
  Recognizer.latest.hear('one', 'too')
  dictation.stop()
  dictation.stop()
  Recognizer.latest.hear('one', 'two')
  // 'two' could still change, so the end of the phrase tells the same text once more as final.
  Recognizer.latest.onend?.()
  expect(events).toEqual([['one too', false], ['one two', false], ['one two', true], 'end'])
  expect(Recognizer.latest.stop).toHaveBeenCalledOnce()
})

it('ends at once when it is aborted, and hears nothing after that', () => {
  const dictation = startDictation('en-US', listener)
  Recognizer.latest.hear('one', 'two')
  // Drops 'two' and keeps 'one' without telling it, so no final text comes before the end.
  dictation.abort()
  Recognizer.latest.hear('three')
  Recognizer.latest.onend?.()
  dictation.abort()
  expect(events).toEqual([['one two', false], 'end'])
  expect(Recognizer.latest.abort).toHaveBeenCalledOnce()
})

// An unlisted code such as 'bad-grammar' becomes 'failed'; 'aborted' sets no failure and gives a
// plain end.
test.each([
  ['no-speech', 'no-speech'],
  ['audio-capture', 'not-allowed'],
  ['language-not-supported', 'unavailable'],
  ['bad-grammar', 'failed'],
  ['aborted', 'end'],
])('a first recognition that ends with %s ends with %s', (error, end) => {
  startDictation('en-US', listener)
  Recognizer.latest.fail(error)
  expect(events).toEqual([end])
})

it('keeps the words heard before a failure', () => {
  startDictation('en-US', listener)
  Recognizer.latest.hear('one', 'two')
  Recognizer.latest.fail('network')
  expect(events).toEqual([['one two', false], ['one two', true], 'network'])
})

it('tells after its return that it cannot listen', async () => {
  vi.stubGlobal(
    'webkitSpeechRecognition',
    class extends Recognizer {
      override start = vi.fn(() => {
        throw new DOMException('Busy', 'InvalidStateError')
      })
    },
  )
  startDictation('en-US', listener)
  vi.stubGlobal('zarvo', {})
  expect(dictationAvailable()).toBe(false)
  startDictation('en-US', listener)
  expect(events).toEqual([])
  // Both ends were queued as microtasks before this one, so a single turn delivers them in
  // starting order.
  await Promise.resolve()
  expect(events).toEqual(['failed', 'unavailable'])
})
