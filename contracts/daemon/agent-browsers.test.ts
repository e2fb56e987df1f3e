/*
 * Pins down how untyped values become commands to an agent browser, server answers, frame events,
 * browser lists and the person's browser state. A small valid sample is declared once and spread
 * into the cases, so a row shows mainly what it changes. Accepted values are compared with the
 * copy the parser returns, which drops unknown fields. Refused values must raise a given sentence,
 * which also tells which reader gave up first.
 */
import { describe, expect, it } from 'vitest'
import { parseAgentBrowserCommand } from './agent-browser-commands.ts'
import {
  parseAgentBrowserAnswer,
  parseAgentBrowserFrame,
  parseAgentBrowsers,
  parsePersonBrowserState,
} from './agent-browsers.ts'
import { parseBrowserFrameEvent } from './browser-channel.ts'

const session = '0a'.repeat(16)
const page = 'page-1'
const target = { session, page }
/**
 * One id stands in for requests, grants, stores and works alike, so these cases also show that a
 * store and a work may share the same id.
 */
const uuid = '1b4e28ba-2fa1-11d2-883f-0016d3cca427'
const desk = { storeId: uuid, workId: uuid }

describe('commands to an agent browser', () => {
  // Coordinates may be fractional or negative; the refusal table below replaces x with Infinity to
  // show that they must still be finite.
  const mouse = { kind: 'mouse', action: 'wheel', x: 1.5, y: -3, deltaY: 40 }
  const order = { stream: 'abcdef01', seq: 0 }

  // Each row pairs a command with its expected copy. Where the second item is undefined, the
  // default parameter takes over and the command itself is expected back.
  it.each([
    [{ type: 'list', extra: 1 }, { type: 'list' }],
    [{ type: 'frame', ...target, after: 4 }, undefined],
    [{ type: 'input', ...target, input: mouse, order }, undefined],
    [
      { type: 'input', ...target, input: { kind: 'key', action: 'down', key: '', code: '' } },
      undefined,
    ],
    [
      { type: 'input', ...target, input: { kind: 'paste', text: 'a', x: 1 } },
      { type: 'input', ...target, input: { kind: 'paste', text: 'a' } },
    ],
    [{ type: 'copy', ...target, cut: true, order }, undefined],
    [
      { type: 'copy', ...target, cut: false },
      { type: 'copy', ...target },
    ],
    [{ type: 'navigate', ...target, url: 'https://zarvo.example/a?b' }, undefined],
    [{ type: 'stop-loading', ...target }, undefined],
    [
      { type: 'control', ...target, action: 'take-over' },
      { type: 'control', session, action: 'take-over' },
    ],
    [{ type: 'permission', request: uuid, answer: 'agent' }, undefined],
    [{ type: 'revoke', grant: uuid }, undefined],
    [{ type: 'open', agent: desk }, undefined],
  ])('copies %j', (command, copy = command) => {
    // Strict equality tells a missing key from one that holds undefined. A copy command with cut
    // false must therefore come back without any cut key, and a control command without its page.
    expect(parseAgentBrowserCommand(command)).toStrictEqual(copy)
  })

  const command = 'Invalid agent browser command.'
  // The type toString is a name that plain objects inherit, so it must not be found as if it were
  // a command. The row with both an empty input and an empty order expects the input's sentence,
  // not the order's. A stream of seven characters is refused where the eight of abcdef01 pass.
  it.each([
    [[], command],
    [{ type: 'toString', ...target }, command],
    [{ type: 'reload', session }, command],
    [{ type: 'copy', ...target, cut: 'yes' }, command],
    [{ type: 'frame', ...target, after: -1 }, command],
    [{ type: 'navigate', ...target, url: 'https://me@zarvo.example' }, command],
    [{ type: 'navigate', ...target, url: 'file:///etc/passwd' }, command],
    [{ type: 'navigate', ...target, url: `https://a.example/${'a'.repeat(2000)}` }, command],
    [{ type: 'open', agent: { storeId: uuid } }, command],
    [{ type: 'input', ...target, input: { ...mouse, x: Infinity } }, 'Invalid browser input.'],
    [{ type: 'input', ...target, input: { kind: 'paste', text: '' } }, 'Invalid browser input.'],
    [{ type: 'input', ...target, input: {}, order: {} }, 'Invalid browser input.'],
    [
      { type: 'input', ...target, input: mouse, order: { stream: 'abcdef0', seq: 0 } },
      'Invalid browser input order.',
    ],
  ])('refuses %j', (refused, sentence) => {
    // An Error object makes toThrow compare the whole message; a plain string would also match a
    // mere part of it.
    expect(() => parseAgentBrowserCommand(refused)).toThrow(new Error(sentence))
  })
})

/**
 * The smallest frame that is accepted: base64 and loading are left out because both are optional,
 * while url and title must be present but may be empty.
 */
const frame = {
  sequence: 3,
  mediaType: 'image/jpeg',
  width: 800,
  height: 600,
  url: '',
  title: '',
  controller: 'agent',
}

describe('answers of a server', () => {
  it('reads each answer as its command promises', () => {
    // The const assertion keeps type and action as literals, which the parser's generic parameter
    // needs to accept the command and derive its answer type.
    const stop = { type: 'control', session, action: 'stop' } as const
    const release = { ...stop, action: 'release' } as const
    expect(parseAgentBrowserAnswer(stop, { stopped: true, extra: 1 })).toEqual({ stopped: true })
    expect(parseAgentBrowserAnswer(release, { controller: 'agent' })).toEqual({
      controller: 'agent',
    })
    expect(parseAgentBrowserAnswer({ type: 'reload', ...target }, null)).toBeNull()
    // This reader builds the frame command itself and passes through the same checks, so the extra
    // field is dropped here too.
    expect(parseAgentBrowserFrame(session, page, { ...frame, extra: 1 })).toStrictEqual(frame)
    // Stop and release are both control commands but promise different answers, so each is given
    // the other's. A reload must be answered by null, and undefined does not count as null. The
    // text <svg> fails because angle brackets lie outside the base64 alphabet.
    for (const [command, answer] of [
      [stop, { controller: 'agent' }],
      [release, { stopped: true }],
      [{ type: 'reload', ...target }, undefined],
      [
        { type: 'frame', ...target },
        { ...frame, mediaType: 'image/png' },
      ],
      [
        { type: 'frame', ...target },
        { ...frame, base64: '<svg>' },
      ],
    ] as const) {
      expect(() => parseAgentBrowserAnswer(command, answer)).toThrow(
        new Error('Invalid agent browser answer.'),
      )
    }
  })

  it('takes frame events from the first delivery on', () => {
    expect(parseBrowserFrameEvent({ delivery: 1, frame: null })).toEqual({
      delivery: 1,
      frame: null,
    })
    // Deliveries count from 1, so 0 is refused even with a good frame. A missing frame is refused
    // as well, although an explicit null is accepted above.
    for (const refused of [{ delivery: 0, frame }, { delivery: 1 }, null]) {
      expect(() => parseBrowserFrameEvent(refused)).toThrow('Invalid agent browser frame event.')
    }
  })
})

describe('lists of browsers', () => {
  const browser = {
    session,
    label: 'Ada',
    engine: 'Chromium',
    kind: 'own',
    controller: 'user',
    pages: [{ id: page, url: '', title: '' }],
    chats: ['Plans'],
  }

  it('keeps what it knows of a browser', () => {
    // Adds both optional fields, so the strict comparison below proves that they survive and that
    // only the unknown one is lost.
    const given = { ...browser, agent: desk, window: 'open' }
    expect(parseAgentBrowsers({ browsers: [{ ...given, extra: 1 }] })).toStrictEqual([given])
  })

  // Lists of 65 are one past the limit of 64, for browsers and for pages alike. In the third row
  // the first browser is valid, yet the second one's empty chat name makes the whole call throw.
  // An agent that is present but names no desk is an error, not an absent agent.
  it.each([
    [Array(65).fill(browser), 'Invalid agent browsers.'],
    [[{ ...browser, pages: Array(65).fill(browser.pages[0]) }], 'Invalid agent browser.'],
    [[browser, { ...browser, chats: [''] }], 'Invalid agent browser.'],
    [[{ ...browser, agent: {} }], 'Invalid agent browser.'],
    [[{ ...browser, window: 'shut' }], 'Invalid agent browser.'],
  ])('refuses a list whole', (browsers, sentence) => {
    expect(() => parseAgentBrowsers({ browsers })).toThrow(new Error(sentence))
  })
})

describe("the person's own browsers", () => {
  const wanted = { id: uuid, browser: 'chrome', browserName: 'Chrome', label: 'Ada' }
  const request = { ...wanted, created: 5 }
  const grant = { ...wanted, desk, at: 5 }

  it('lists requests and grants', () => {
    // The first request has no desk and the second has one, since a request may lack it; a grant
    // may not.
    const state = { requests: [request, { ...request, desk }], grants: [grant] }
    expect(parsePersonBrowserState(state)).toStrictEqual(state)
  })

  // 201 grants are one more than MAX_ITEMS allows, which fails before any single grant is read. A
  // desk with only half its ids is refused even in a request, where leaving the desk out
  // altogether would pass.
  it.each([
    [{ requests: [], grants: Array(201).fill(grant) }, 'Invalid browser state.'],
    [
      { requests: [{ ...request, desk: { storeId: uuid } }], grants: [] },
      'Invalid browser request.',
    ],
    [{ requests: [], grants: [{ ...wanted, at: 5 }] }, 'Invalid browser grant.'],
  ])('refuses %#', (state, sentence) => {
    expect(() => parsePersonBrowserState(state)).toThrow(new Error(sentence))
  })
})
