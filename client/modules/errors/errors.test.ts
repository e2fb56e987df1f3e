/*
 * Follows a failure along the three ways it can reach the errors store: a direct report, a view's
 * published text, and the boundary for what nobody caught. Results are read from the store's
 * entries, mostly through `shown`, which reduces them to message and count. The first two groups
 * use the store that is made afresh before each test; the boundary test switches `errors` to the
 * store of its own app.
 */
import { provideLocale } from '@zarvo/ui/messages'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { computed, createApp, effectScope, nextTick, ref } from 'vue'
import { installErrorBoundary, useErrorsStore, useReportedError } from './index.ts'

let errors: ReturnType<typeof useErrorsStore>

beforeEach(() => {
  // Has to come first: the store is asked for without a Pinia here and in `useReportedError`, so
  // both find it through the active one.
  setActivePinia(createPinia())
  errors = useErrorsStore()
})

const shown = () => errors.entries.map(({ message, count }) => [message, count])
const save = { source: 'Save' }

describe('the store', () => {
  it('counts repeats in their place and keeps what the last report offers', () => {
    const first = errors.report('Full', { ...save, action: { label: 'Retry', run: vi.fn() } })
    errors.report('Full', { source: 'Print' })
    // The same message and source count as a repeat: the id and place stay, the count becomes 2,
    // and Retry goes because this report offers no action.
    expect(errors.report('Full', save)).toBe(first)
    expect(errors.entries).toMatchObject([
      { id: first, source: 'Save', count: 2, action: undefined },
      { source: 'Print', count: 1 },
    ])
  })

  it('has one entry for a key, the latest message last', () => {
    const first = errors.report('Slow', { ...save, key: 'disk' })
    errors.report('Other', save)
    // With a key, the new report replaces the old entry instead of counting up, so it gets a
    // higher id and moves behind 'Other'.
    expect(errors.report('Full', { ...save, key: 'disk' })).toBeGreaterThan(first)
    expect(shown()).toEqual([
      ['Other', 1],
      ['Full', 1],
    ])
  })

  it('tells a reporter of a dismissal, and not of its own clearing', () => {
    const dismiss = vi.fn()
    errors.dismiss(errors.report('Full', { ...save, dismiss }))
    errors.report('Full', { ...save, key: 'disk', dismiss })
    errors.clear('disk')
    expect(errors.entries).toEqual([])
    expect(dismiss).toHaveBeenCalledOnce()
  })

  it('runs an action in place of its entry, which comes back when the action fails', async () => {
    // Fails on the first run only; later runs return nothing and so succeed.
    const run = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error('Still full'))
    const id = errors.report('Full', { ...save, key: 'disk', action: { label: 'Retry', run } })
    errors.report('Other', save)
    const acting = errors.act(id)
    // Checked before waiting: the entry leaves as soon as its action starts.
    expect(shown()).toEqual([['Other', 1]])
    await acting
    expect(errors.entries.at(-1)).toMatchObject({ message: 'Still full', key: 'disk', count: 1 })
    await errors.act(errors.entries.at(-1)!.id)
    expect(shown()).toEqual([['Other', 1]])
    // 'Other' has no action, so acting on it leaves it where it is.
    await errors.act(errors.entries[0]!.id)
    expect(shown()).toEqual([['Other', 1]])
  })
})

describe('a published error', () => {
  it('is emptied by its dismissal, shows again, and ends with its view', () => {
    const error = ref('')
    const view = effectScope()
    view.run(() => useReportedError('Files', error))
    error.value = 'No room'
    // Dismissing empties the ref. Without that, setting 'No room' again would be no change and the
    // watcher would stay silent.
    errors.dismiss(errors.entries[0]!.id)
    expect([error.value, shown()]).toEqual(['', []])
    error.value = 'No room'
    expect(shown()).toEqual([['No room', 1]])
    view.stop()
    expect(shown()).toEqual([])
  })

  it('stays away once dismissed while a text that cannot be emptied is the same', () => {
    const reason = ref('No room')
    effectScope().run(() =>
      useReportedError(
        'Files',
        computed(() => reason.value),
      ),
    )
    // A computed without a setter is read-only, so the text remains 'No room' and nothing is
    // reported until it differs.
    errors.dismiss(errors.entries[0]!.id)
    expect(shown()).toEqual([])
    reason.value = 'No folder'
    expect(shown()).toEqual([['No folder', 1]])
  })

  it('shows what a retry says on the spot, even when it is the same', async () => {
    const error = ref('No room')
    // The text goes from 'No room' to empty and back within one run. A watcher that waited for the
    // next flush would compare equal values and show nothing.
    const retry = () => ({ label: 'Retry', run: () => void (error.value = 'No room') })
    effectScope().run(() => useReportedError('Files', error, retry))
    await errors.act(errors.entries[0]!.id)
    expect(shown()).toEqual([['No room', 1]])
  })
})

test('the boundary shows what nobody caught, in the interface language', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const locale = ref('en-US')
  const pinia = createPinia()
  const app = createApp({
    setup() {
      throw new Error('Broken view')
    },
    render: () => null,
  }).use(pinia)
  // Locale and Pinia must be on the app before the boundary, which looks up both when it is
  // installed.
  provideLocale(app, locale)
  installErrorBoundary(app)
  errors = useErrorsStore(pinia)

  app.mount(document.createElement('div'))
  const reject = (reason?: unknown) => {
    // It must be cancelable, or `preventDefault` would have no effect and the check below would
    // fail.
    const event = Object.assign(new Event('unhandledrejection', { cancelable: true }), { reason })
    window.dispatchEvent(event)
    expect(event.defaultPrevented).toBe(true)
  }
  // A cancellation is neither shown nor logged, yet its event is still prevented.
  reject(new DOMException('Stopped', 'AbortError'))
  reject('Lost connection')
  reject()
  locale.value = 'pt-BR'
  await nextTick()
  // An empty message falls back to the general text, now in Portuguese because the locale has
  // changed.
  reject(new Error(''))
  window.dispatchEvent(new ErrorEvent('error', { error: new Error('Broken timer') }))
  // Carries no error, as when a resource fails to load, so it is ignored.
  window.dispatchEvent(new Event('error'))
  expect(shown().flat()).toEqual(
    ['Broken view', 'Lost connection', 'Something went wrong.', 'Algo deu errado.', 'Broken timer']
      .map((message) => [message, 1])
      .flat(),
  )
  // Seven failures were raised after the broken view's or with it; the cancellation and the plain
  // event are left out, which leaves five.
  expect(logged).toHaveBeenCalledTimes(5)
  logged.mockRestore()
})
