/*
 * Checks that a requested quote is either scrolled to or reported missing, even when the text
 * arrives after the request.
 */
import { createPinia, setActivePinia } from 'pinia'
import { effectScope } from 'vue'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { useContentStore } from '../store/index.ts'
import { useReveal } from './use-reveal.ts'

afterEach(() => void vi.restoreAllMocks())

// The quote evens out to “Beans climb”. The first text holds it once; the second holds it twice,
// and with an empty prefix and suffix nothing tells the two apart, so it counts as missed.
test.each([
  ['Peas climb. Beans climb.', 1, 0],
  ['Beans climb. Beans  climb.', 0, 1],
])(
  'in “%s” the quoted words are shown %i times, and missed %i times',
  async (text, shown, missed) => {
    setActivePinia(createPinia())
    const store = useContentStore()
    const page = document.createElement('section')
    const onMissing = vi.fn()
    const scope = effectScope()
    onTestFinished(() => scope.stop())
    store.reveal = { id: 'note', quote: { exact: ' Beans\nclimb', prefix: '', suffix: '' } }
    scope.run(() =>
      useReveal(
        () => 'note',
        () => true,
        () => page,
        onMissing,
      ),
    )
    // The text comes after some frames.
    requestAnimationFrame(() => {
      page.innerHTML = `<div class="zarvo-document"><p>${text}</p></div>`
    })
    const scroll = vi.spyOn(HTMLElement.prototype, 'scrollIntoView').mockReturnValue()
    // A miss is only reported after 30 frames, so this waits for whichever outcome comes first.
    await vi.waitFor(() => expect(scroll.mock.calls.length + onMissing.mock.calls.length).toBe(1))
    expect([scroll.mock.calls.length, onMissing.mock.calls.length, store.reveal]).toEqual([
      shown,
      missed,
      undefined,
    ])
  },
)
