/*
 * Takes long texts out of a message, carries them over in pieces and puts them back, first ahead
 * of a message and then after an answer, where the pieces are fetched by the answer's `more`
 * number.
 */
import { expect, test } from 'vitest'
import { LongAnswers, type LongText, LongTexts, piecesOf, takeOut } from './long-texts.ts'

/**
 * 700,000 characters: more than two pieces of 262,144, so each long text travels in three.
 */
const long = 'a line\n'.repeat(100_000)
const message = { name: 'a.txt', versions: [{ text: `${long}!` }, { text: 'short' }], text: long }

test('a message goes without its long texts, and has them again on the other side', () => {
  const texts: LongText[] = []
  const sent = takeOut(message, texts) as object
  expect(JSON.stringify(sent).length).toBeLessThan(100)
  const received = new LongTexts()
  for (const piece of piecesOf(texts)) received.add(piece)
  received.putBack(sent)
  expect(sent).toEqual(message)
})

test('an answer waits for the page to ask for its long texts', () => {
  const answers = new LongAnswers()
  const short = { value: 'short' }
  expect(answers.keep(short)).toBe(short)
  const { more = 0, ...answer } = answers.keep({ value: message })
  const received = new LongTexts()
  for (let piece = answers.next(more); piece; piece = answers.next(more)) received.add(piece)
  received.putBack(answer)
  expect(answer).toEqual({ value: message })
  // The finished answer is no longer kept, so its number gives nothing.
  expect(answers.next(more)).toBeUndefined()
})
