/*
 * Checks which action and which steps a connection status leads to, with the real English texts.
 * Most cases compare ids of actions instead of labels, so they do not depend on wording.
 */
import type { ExecutionStatus } from '@zarvo/contracts/daemon/execution-registry'
import { expect, it } from 'vitest'
import { type ConnectionInput, connectionPresentation } from './environment-connection.ts'
import { environmentMessages } from './messages/index.ts'

/**
 * Starts from an attached desktop window with nothing special going on; a case names only what
 * differs, and its input wins because it is spread last.
 */
const present = (status: ExecutionStatus, input: Partial<ConnectionInput> = {}) =>
  connectionPresentation(
    {
      status,
      desktop: true,
      attached: true,
      slow: false,
      recovering: false,
      restartReview: false,
      ...input,
    },
    environmentMessages('en-US').connection,
  )
const away = (cause?: ExecutionStatus['cause']): ExecutionStatus => {
  return { state: 'unavailable', reason: 'Why.', cause }
}
const ready: ExecutionStatus = { state: 'available', reason: 'Ready.' }

// The first row pairs a status that is available with a waiting review, to show that the review
// goes first. The two rows with an unknown cause differ only in whether the window is attached.
it.each([
  ['a restart that waits, whatever else', ready, { restartReview: true }, 'review-restart'],
  ['a connected device', ready, {}, undefined],
  ['a stopped endpoint', away('endpoint-stopped'), {}, 'start'],
  ['another endpoint', away('identity-mismatch'), {}, 'reconnect'],
  ['an attempt that ran out of time', away('timeout'), {}, 'check-again'],
  ['an unknown failure', away('unknown'), {}, 'retry'],
  ['an unknown failure before any connection', away('unknown'), { attached: false }, 'check-again'],
  ['no known cause', away(), {}, 'connect'],
])('offers what helps: %s', (_, status, input, action) => {
  expect(present(status, input).action?.id).toBe(action)
})

it('tells how far a connection is, and why it takes long', () => {
  const at = (stage: ExecutionStatus['stage']) =>
    present({ state: 'connecting', reason: 'Soon.', stage }, { slow: true })
  // "preparing" is the third stage, so the two before it are done.
  expect(at('preparing').steps?.map(({ status }) => status)).toEqual(['done', 'done', 'active'])
  expect(at('connecting').slowExplanation).toContain('to start')
  expect(at('preparing').slowExplanation).not.toContain('to start')
  // Without a stage there is nothing to place the steps by, so none are given.
  expect(at(undefined).steps).toBeUndefined()
})
