/*
 * Runs the plugin store against a fresh test context for each test, mostly through its request
 * method with put, remove, list, get and set. The helpers put and list shorten those calls. The
 * tests cover installed records, the values that plugins keep, the signals that writes raise, and
 * the record types and predicates that stay declared. The size limits are met exactly, so the
 * lengths in the tests matter to the letter.
 */
import { Refusal } from '@zarvo/basics/refusal'
import { beforeEach, expect, test, afterEach } from 'vitest'
import { openSignals } from '../signals/index.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { openPlugins, type Plugins } from './index.ts'

let context: TestContext
let plugins: Plugins
beforeEach(() => {
  context = testContext()
  plugins = context.use(openPlugins)
})
afterEach(() => context.remove())

const bundle = (id: string, contributes: object = {}) => ({ manifest: { id, contributes } })
const put = (id: string, enabled = true, contributes?: object) =>
  plugins.request({ method: 'put', record: { bundle: bundle(id, contributes), enabled } })
const list = () => plugins.request({ method: 'list' })

test('installs keep the order of their first installation', () => {
  put('acme.first')
  put('acme.second')
  // A second put replaces the record in its place: the first plugin stays first, though it was
  // written last and is now disabled.
  put('acme.first', false)
  expect(list()).toEqual([
    { bundle: bundle('acme.first'), enabled: false },
    { bundle: bundle('acme.second'), enabled: true },
  ])
  plugins.request({ method: 'remove', id: 'acme.first' })
  // The repeated removal must pass without an error.
  plugins.request({ method: 'remove', id: 'acme.first' })
  expect(list()).toEqual([{ bundle: bundle('acme.second'), enabled: true }])
})

test('what would hide every plugin at the next start is refused', () => {
  put('acme.first')
  expect(() => put('no id')).toThrow('Invalid installed plugin record.')
  // The files text alone has 67,108,864 characters, so the record around it is larger still. The
  // refused put must leave the list as it was.
  const large = { ...bundle('acme.large'), files: 'x'.repeat(64 * 1024 * 1024) }
  expect(() =>
    plugins.request({ method: 'put', record: { bundle: large, enabled: true } }),
  ).toThrow(Refusal)
  expect(list()).toHaveLength(1)
})

test('values are kept by owner and key, and outlive the plugin', () => {
  const place = { owner: 'acme.first', key: 'draft' }
  const get = () => plugins.request({ method: 'get', ...place })
  put('acme.first')
  // A key that was never set may answer undefined or null; both pass.
  expect(get() ?? null).toBeNull()
  plugins.request({ method: 'set', ...place, value: [1, null] })
  plugins.request({ method: 'remove', id: 'acme.first' })
  expect(get()).toEqual([1, null])

  // With its two quotes this is 262,145 bytes of JSON text, one more than 256 KiB. The 262,142
  // letters of the next test make exactly 256 KiB and are accepted.
  const large = 'x'.repeat(262_143)
  expect(() => plugins.request({ method: 'set', ...place, value: large })).toThrow('size limit')
  plugins.request({ method: 'set', ...place, value: large, unbounded: true })
  expect(get()).toBe(large)
})

test('a plugin from elsewhere keeps only so much, however many values it makes of it', () => {
  const value = 'x'.repeat(262_142)
  const keep = (owner: string, key: string, unbounded?: true) =>
    plugins.request({ method: 'set', owner, key, value, ...(unbounded && { unbounded }) })
  // 256 values of 262,144 bytes each come to 64 MiB, after which one more is refused.
  for (let at = 0; at < 256; at++) keep('acme.first', `part-${at}`)
  expect(() => keep('acme.first', 'more')).toThrow('This plugin keeps too much already.')
  // Writing over a kept value adds nothing to the total, so it passes even when the owner is full.
  keep('acme.first', 'part-7')
  keep('acme.second', 'part')
  keep('acme.first', 'more', true)
})

test('writes are signalled, reads are not', () => {
  const signals = context.use(openSignals)
  put('acme.first')
  // Counted after the first put, so that only what follows can change the number.
  const { plugins: count } = signals.counts()
  list()
  expect(signals.counts().plugins).toBe(count)
  put('acme.first')
  expect(signals.counts().plugins).toBe(Number(count) + 1)
})

test('declared record types stay when their plugin is switched off, its predicates too', () => {
  const schema = { type: 'object', properties: { name: { type: 'string' } }, required: ['name'] }
  put('acme.notes', false, {
    resources: [
      { type: 'note', title: 'Note', schema, titleField: 'name' },
      { type: 'task', title: 'Task', builtin: 'task' },
    ],
    predicates: [{ code: 'cites', label: 'cites', inverseLabel: 'cited by' }, { code: 'half' }],
  })
  // The resource marked as builtin gives no record type, and the predicate without labels is left
  // out. The other predicate stays, but is unavailable because the plugin was put as disabled.
  expect(plugins.declarations()).toEqual({
    recordTypes: [{ kind: 'plugin:acme.notes/note', schema, titleField: 'name', searchFields: [] }],
    predicates: [
      { code: 'acme.notes/cites', label: 'cites', inverseLabel: 'cited by', available: false },
    ],
  })
})
