/*
 * Runs the registry against a fresh context for each test, with the clock fixed so that times in
 * the results can be compared exactly. The helpers build resources and wrap them in commands, and
 * `apply` sends these with the revision that the caller believes is current. Each accepted change
 * makes that number one higher, so the tests pass 0 first and then 1.
 */
import { randomUUID } from 'node:crypto'
import type {
  ExecutionAgent,
  ExecutionCommand,
  ExecutionTerminal,
} from '@zarvo/contracts/daemon/execution-registry'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openSignals } from '../signals/index.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { openRegistry, type Registry } from './index.ts'

let context: TestContext
let registry: Registry
beforeEach(() => {
  context = testContext({ now: () => new Date('2026-05-04T09:00:00Z') })
  registry = context.use(openRegistry)
})
afterEach(() => context.remove())

/**
 * Reads `registry` when called, so it works only once `beforeEach` has run. What is passed in
 * `more` comes last and wins over the defaults.
 */
const terminal = (more: Partial<ExecutionTerminal> = {}): ExecutionTerminal => ({
  ...registry.identity(),
  id: randomUUID(),
  kind: 'terminal',
  title: 'Terminal',
  directory: '/work',
  ...more,
})
/**
 * Two calls with the same `nativeId` differ in `id` but share `sessionId`: `agent('a')` gives
 * `agent:claude:local:a` each time.
 */
const agent = (nativeId: string): ExecutionAgent => ({
  ...registry.identity(),
  id: randomUUID(),
  kind: 'agent',
  title: 'Chat',
  directory: '/work',
  native: { provider: 'claude', backendId: 'local', nativeId },
  sessionId: `agent:claude:local:${nativeId}`,
})
/**
 * Draws a new `operationId` at each call, so nothing sent through it counts as a repeat.
 */
const apply = (revision: number, ...commands: ExecutionCommand[]) =>
  registry.applyOperation({ operationId: randomUUID(), revision, commands })
const put = (resource: ExecutionTerminal | ExecutionAgent) => ({ type: 'put', resource }) as const

test('a change at an old revision is refused, and passes once it was computed anew', () => {
  const [first, second] = [terminal(), terminal()]
  expect(apply(0, put(first)).revision).toBe(1)
  expect(() => apply(0, put(second))).toThrow('Execution bindings changed.')
  expect(apply(1, put(second)).resources.map(({ id }) => id)).toEqual([first.id, second.id])
})

test('an operation sent twice is done once', () => {
  const operation = { operationId: randomUUID(), revision: 0, commands: [put(terminal())] }
  const signals = context.use(openSignals)
  const first = registry.applyOperation(operation)
  const raised = signals.counts()
  // The repeat still names revision 0 while the registry is at 1: it must be known by its
  // `operationId`, not refused as outdated.
  expect(registry.applyOperation(operation)).toEqual(first)
  expect(signals.counts()).toEqual(raised)
})

test('a terminal keeps the time of its first save, and a title that lists can show', () => {
  const createdAt = '2026-05-04T09:00:00.000Z'
  // The emoji takes two UTF-16 units, the 80th and 81st. The expected title leaves it out whole,
  // as half of it would be no character.
  const saved = terminal({ title: `${'x'.repeat(79)}😀 and more` })
  expect(apply(0, put(saved)).resources).toEqual([{ ...saved, title: 'x'.repeat(79), createdAt }])
  const later = { ...saved, title: 'Build', profile: 'zsh' }
  expect(apply(1, put(later)).resources).toEqual([{ ...later, createdAt }])
})

test('one conversation is one record, whoever saves it', () => {
  const [one, again, other] = [agent('a'), agent('a'), agent('b')]
  apply(0, put(one), put(other))
  // `again` takes the place of `one` although their ids differ, and the record then carries the
  // later id.
  const { resources } = apply(1, put(again), { type: 'remove', id: other.id })
  expect(resources).toEqual([again])
})

test('an application tells its own pages of its changes; others hear of all the rest', () => {
  const signals = context.use(openSignals)
  apply(0, put(terminal()))
  expect(signals.counts()).toEqual({ 'sessions-elsewhere': 1 })
  // Has a state of its own, so its revision starts at 0 and its counters hold nothing of the
  // change above.
  const launched = testContext({ launch: 'x' })
  launched
    .use(openRegistry)
    .applyOperation({ operationId: randomUUID(), revision: 0, commands: [put(terminal())] })
  expect(launched.use(openSignals).counts()).toEqual({ sessions: 1 })
  launched.remove()
})
