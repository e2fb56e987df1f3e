/*
 * Follows outcomes through the envelope in both directions: toResult turns a value or failure into
 * plain data, and executionValue or serviceValue turns that data back into a value or a thrown
 * error. The two readers agree on updates and known causes and differ only when the cause is
 * missing or unknown.
 */
import { describe, expect, it } from 'vitest'
import {
  DaemonUpdateRequired,
  ExecutionFailure,
  executionCause,
  executionValue,
  serviceValue,
  toResult,
  type ServiceResult,
} from './execution-cause.ts'

const update = { instanceId: 'instance-1' }
/**
 * Returns a function, so the rejection arises only when toResult calls it inside its own try.
 */
const rejecting = (failure: unknown) => () => Promise.reject(failure)
/**
 * Hands back what was thrown so that its class and fields can be matched; if nothing is thrown,
 * the plain result comes back instead.
 */
const raised = (read: () => unknown): unknown => {
  try {
    return read()
  } catch (failure) {
    return failure
  }
}

describe('execution causes', () => {
  it('reads a known cause and nothing else', () => {
    expect(executionCause(new DaemonUpdateRequired(update))).toBe('incompatible-version')
    expect(executionCause({ executionCause: 'timeout' })).toBe('timeout')
    // Causes match by exact case, so 'Timeout' is unknown and the given fallback is used.
    expect(executionCause({ executionCause: 'Timeout' }, 'work-attachment')).toBe('work-attachment')
    for (const bare of [undefined, null, 'timeout', { executionCause: 'offline' }]) {
      expect(executionCause(bare)).toBe('unknown')
    }
  })
})

describe('result envelopes', () => {
  it('wraps what an operation gave or raised', async () => {
    const timeout = new ExecutionFailure('Host attachment timed out.', 'timeout')
    const offline = Object.assign(new Error('Offline.'), { executionCause: 'offline' })
    expect(await toResult(() => 7)).toEqual({ ok: true, value: 7 })
    // Strict equality also fails on keys set to undefined, so these cases prove that absent causes
    // and updates leave no key behind.
    expect(await toResult(rejecting(timeout))).toStrictEqual({
      ok: false,
      error: 'Host attachment timed out.',
      executionCause: 'timeout',
    })
    expect(await toResult(rejecting(offline))).toStrictEqual({ ok: false, error: 'Offline.' })
    expect(await toResult(rejecting('text'))).toStrictEqual({
      ok: false,
      error: 'Source operation failed.',
    })
    expect(await toResult(rejecting(new DaemonUpdateRequired(update)))).toStrictEqual({
      ok: false,
      error: new DaemonUpdateRequired(update).message,
      daemonUpdate: update,
      executionCause: 'incompatible-version',
    })
  })

  it('raises a failure again as what it was', () => {
    const plain: ServiceResult = { ok: false, error: 'Choose a folder.' }
    // Carries both an update and a cause; the update wins in both readers.
    const pending: ServiceResult = { ...plain, daemonUpdate: update, executionCause: 'timeout' }
    // Parsed from JSON because the type would not admit 'offline' as a cause.
    const foreign = JSON.parse('{"ok":false,"error":"No.","executionCause":"offline"}')
    for (const read of [executionValue, serviceValue]) {
      expect(raised(() => read(pending))).toBeInstanceOf(DaemonUpdateRequired)
      expect(raised(() => read({ ...plain, executionCause: 'timeout' }))).toMatchObject({
        message: 'Choose a folder.',
        executionCause: 'timeout',
      })
    }
    expect(raised(() => executionValue(foreign))).toMatchObject({ executionCause: 'unknown' })
    expect(raised(() => executionValue(plain, 'work-attachment'))).toMatchObject({
      executionCause: 'work-attachment',
    })
    expect(raised(() => serviceValue(foreign))).not.toHaveProperty('executionCause')
  })
})
