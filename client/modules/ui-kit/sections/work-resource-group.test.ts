/*
 * Mounts a section with a title and a storage key, then checks whether its content is open and
 * what `localStorage` holds. The cases cover the state at mounting, later clicks, arrow keys and
 * reveals, a heading that opens a page, and storage that throws. `group` gives each test the same
 * handles on the mounted section.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest'
import { WorkResourceGroup } from './index.ts'

// The tests share the key `garden`, so a value left by one would decide how the next starts.
beforeEach(() => localStorage.clear())
// The stub of the last test has no `clear`, so the real storage must be back before the next
// `beforeEach`.
afterEach(() => void vi.unstubAllGlobals())

type Props = InstanceType<typeof WorkResourceGroup>['$props']

function group(props: Partial<Props> = {}) {
  const view = mount(WorkResourceGroup, {
    props: { title: 'Garden', storageKey: 'garden', ...props },
    slots: { default: 'Beds' },
  })
  return {
    view,
    heading: view.find('button'),
    chevron: view.find('.work-resource-chevron'),
    // Closed content stays in the document with a `hidden` attribute, so its presence alone proves
    // nothing.
    isOpen: () => !view.find('.work-resource-content').element.hasAttribute('hidden'),
  }
}

test.each<[string, string | undefined, Partial<Props>, boolean]>([
  ['open at first', undefined, {}, true],
  ['closed at first when told so', undefined, { initiallyOpen: false }, false],
  ['as the person left it', 'false', { initiallyOpen: true }, false],
  ['closed after any other text', 'yes', {}, false],
  ['open while it reveals something', 'false', { reveal: true }, true],
  ['closed when it cannot open', 'true', { expandable: false, reveal: 1 }, false],
  ['always open without a heading', 'false', { tree: 'bare', expandable: false }, true],
])('a section is %s', (_case, stored, props, isOpen) => {
  if (stored) localStorage.setItem('garden', stored)
  expect(group(props).isOpen()).toBe(isOpen)
  // Mounting writes nothing: with 'false' stored and `reveal` set, the section is open but the
  // stored text is still 'false'.
  expect(localStorage.getItem('garden')).toBe(stored ?? null)
})

it('keeps what the person does, and what is revealed later', async () => {
  const { view, heading, isOpen } = group({ reveal: 1 })
  await heading.trigger('click')
  expect([isOpen(), localStorage.getItem('garden')]).toEqual([false, 'false'])
  // A changed `reveal` opens the section again after the person closed it, and unlike a reveal at
  // mounting it is stored.
  await view.setProps({ reveal: 2 })
  expect([isOpen(), localStorage.getItem('garden')]).toEqual([true, 'true'])
  await heading.trigger('keydown', { key: 'ArrowLeft' })
  // The second press finds the section closed and must leave it so: the key closes and does not
  // toggle.
  await heading.trigger('keydown', { key: 'ArrowLeft' })
  expect(isOpen()).toBe(false)
  await heading.trigger('keydown', { key: 'ArrowRight' })
  expect(isOpen()).toBe(true)
})

it('opens a page from its heading and itself from its chevron', async () => {
  const onOpen = vi.fn()
  const { heading, chevron, isOpen } = group({ onOpen })
  await chevron.trigger('click')
  expect([isOpen(), onOpen.mock.calls.length]).toEqual([false, 0])
  await heading.trigger('click')
  expect([isOpen(), onOpen.mock.calls.length]).toEqual([false, 1])

  // The mock keeps its earlier call, so the expected 2 means that the chevron click and the arrow
  // key together add exactly one.
  const fixed = group({ onOpen, expandable: false })
  await fixed.chevron.trigger('click')
  await fixed.heading.trigger('keydown', { key: 'ArrowRight' })
  expect([fixed.isOpen(), onOpen.mock.calls.length]).toEqual([false, 2])
  expect(fixed.heading.attributes('aria-expanded')).toBeUndefined()
})

it('works without storage', async () => {
  const refuse = () => {
    throw new DOMException('No storage', 'SecurityError')
  }
  // Reading and writing both throw. The section must still start open and close on a click.
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse })
  const { heading, isOpen } = group()
  await heading.trigger('click')
  expect(isOpen()).toBe(false)
})
