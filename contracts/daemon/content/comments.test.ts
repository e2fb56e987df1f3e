/*
 * Exercises the checks on comment commands, bodies and agent requests by feeding them plain
 * objects, with no store behind them. A shared thread command without an anchor is spread into the
 * cases, so each case adds the anchor it is about. Accepted commands must come back equal but as
 * new objects, and refused ones must give one exact sentence.
 */
import { describe, expect, it } from 'vitest'
import { isCommentAgentRequest, parseCommentBody, parseCommentCommand } from './comments.ts'
import { contentDocument } from './rich-document.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const body = contentDocument('Nice.')
/**
 * The offsets span the quoted text: 8 - 4 = 4, the length of "beds". The refused case moves `end`
 * to 9, which no longer fits those four characters.
 */
const quote = { exact: 'beds', prefix: '', suffix: ' now', start: 4, end: 8 }
/**
 * One UUID serves as thread, parent and comment. That passes because the parser looks at the form
 * of an id, not at whether ids differ.
 */
const thread = { type: 'create-comment-thread', id, parentId: id, comment: { id, body } }

const fields = 'Unsupported comment fields.'
const uuid = 'Content identities must be opaque UUIDs.'
const anchor = 'Choose where the comment goes: the whole item, text, a card or a file version.'
const agent = 'Choose where the agent request is.'

describe('comment commands', () => {
  it.each([
    { ...thread, anchor: { kind: 'resource' } },
    { ...thread, anchor: { kind: 'text', quote } },
    { ...thread, anchor: { kind: 'card', cardId: 'c'.repeat(128) } },
    { ...thread, anchor: { kind: 'file', versionId: id } },
    { type: 'reply-comment', id, threadId: id, body },
    { type: 'edit-comment', id, body },
    { type: 'resolve-comment-thread', id, resolved: false },
    { type: 'react-comment', id, reaction: 'heart', on: true },
    { type: 'update-comment-agent', id, state: 'failed', session: 'agent:a' },
    { type: 'update-comment-agent', id, state: 'failed', failure: 'timed-out' },
  ])('pass as a copy', (command) => {
    const parsed = parseCommentCommand(command)
    expect(parsed).toEqual(command)
    // Equality alone would also pass if the parser handed back its input; this holds it to
    // returning a copy.
    expect(parsed).not.toBe(command)
  })

  it.each<[object, string]>([
    [{ ...thread, anchor: { kind: 'resource', quote } }, fields],
    [{ ...thread, anchor: 'resource' }, anchor],
    [{ ...thread, anchor: { kind: 'range', quote } }, anchor],
    [
      { ...thread, anchor: { kind: 'text', quote: { ...quote, end: 9 } } },
      'Markdown targets need a text quote (1–8000 characters), context, and valid offsets.',
    ],
    [{ ...thread, anchor: { kind: 'card', cardId: '' } }, 'A card must hold 1–128 characters.'],
    [{ ...thread, anchor: { kind: 'file', versionId: id.toUpperCase() } }, uuid],
    [{ ...thread, anchor: { kind: 'resource' }, comment: { body } }, uuid],
    [{ type: 'resolve-comment-thread', id }, 'Say whether the thread is resolved.'],
    [
      { type: 'react-comment', id, reaction: 'heart', on: 'yes' },
      'Choose a reaction, and whether to add it.',
    ],
    [{ type: 'update-comment-agent', id, state: 'running', failure: 'failed' }, agent],
    [{ type: 'update-comment-agent', id, state: 'running', deviceId: 'a' }, fields],
    [{ type: 'pin-comment', id }, 'Unknown comment command.'],
  ])('are refused in one sentence', (command, sentence) => {
    // An Error object makes `toThrow` compare the whole message, where a plain string would match
    // a part of it.
    expect(() => parseCommentCommand(command)).toThrow(new Error(sentence))
  })
})

it('bounds a comment by the bytes it travels in', () => {
  // The leading "é" takes two bytes in UTF-8, so a text of n letters takes n + 1 bytes. A limit
  // that counted characters would let the oversized body through.
  const sized = (letters: number) => contentDocument('é'.padEnd(letters, 'a'))
  // `sized(1)` already holds one letter, hence 65,537 and not 65,536: `room` letters add `room` -
  // 1 bytes to it, which makes exactly 65,536, the largest body allowed.
  const room = 65_537 - Buffer.byteLength(JSON.stringify(sized(1)))
  parseCommentBody(sized(room))
  expect(() => parseCommentBody(sized(room + 1))).toThrow('A comment holds at most 64 KiB.')
})

it('tells agent requests from other records', () => {
  const request = { agent: 'zarvo', deviceId: 'desk.top', state: 'waiting' }
  expect(isCommentAgentRequest(request)).toBe(true)
  // Each change spoils the valid request in one way: a space in the device id, an unlisted agent,
  // a failure while the state is still waiting, and an unknown key.
  for (const change of [
    { deviceId: 'desk top' },
    { agent: 'other' },
    { failure: 'failed' },
    { a: 1 },
  ]) {
    expect(isCommentAgentRequest({ ...request, ...change })).toBe(false)
  }
})
