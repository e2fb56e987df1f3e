/*
 * Checks what the usage context tells of the system, the build and the person, and when it turns
 * reports off. Without a `zarvo` global the context describes a browser; with one it asks the
 * desktop shell. Every test starts with a fresh Pinia, and each context is created in an effect
 * scope, as no component is there to own its watchers.
 */
import { useAccountStore } from '@zarvo/features/account'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { browserInfo, createUsageContext } from './usage.ts'

const person = { userId: 'ada', email: 'ada@zarvo.example', name: 'Ada' }
/**
 * The stub replaces the whole navigator, so a test has to name whatever else it needs, such as
 * `userAgent`.
 */
const navigatorSays = (says: object) => vi.stubGlobal('navigator', { language: 'pt-BR', ...says })

beforeEach(() => {
  setActivePinia(createPinia())
  // Vitest runs a function returned from `beforeEach` after the test, so no stub reaches the next
  // one.
  return () => vi.unstubAllGlobals()
})

// The Android agent also contains `Linux`, so its row fails if Linux is matched first.
test.each([
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', 'win32'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 'darwin'],
  ['Mozilla/5.0 (Linux; Android 16; Pixel 9)', 'android'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'linux'],
  ['Mozilla/5.0 (SMART-TV)', 'unknown'],
])('%s is %s', (userAgent, os) => {
  navigatorSays({ userAgent })
  expect(browserInfo()).toMatchObject({ os, packaged: true, telemetry: 'default' })
})

test.each([{ doNotTrack: '1' }, { globalPrivacyControl: true }])(
  'a browser that says %o turns reports off',
  async (says) => {
    navigatorSays({ userAgent: '', ...says })
    const { app, disabled } = await effectScope().run(createUsageContext)!.context()
    expect([app.shell, disabled]).toEqual(['web', true])
  },
)

describe('in the desktop shell', () => {
  const info = { version: '1', packaged: false, os: 'linux', arch: 'x64', telemetry: 'default' }

  it('asks the shell once', async () => {
    const appInfo = vi.fn(async () => info)
    vi.stubGlobal('zarvo', { appInfo })
    const { context } = effectScope().run(createUsageContext)!
    // Both calls start before the shell has answered, so they must share the pending question, not
    // just a finished answer.
    const [first] = await Promise.all([context(), context()])
    expect(first).toMatchObject({
      app: { build: 'development', shell: 'desktop' },
      disabled: false,
    })
    expect(appInfo).toHaveBeenCalledOnce()
  })

  it('lets nothing out when the shell does not answer', async () => {
    // A failed answer must not reject the context: it still resolves, with reports off.
    vi.stubGlobal('zarvo', { appInfo: () => Promise.reject(new Error('Gone')) })
    const { app, disabled } = await effectScope().run(createUsageContext)!.context()
    expect([app.build, disabled]).toEqual(['development', true])
  })
})

it('tells of every change of the person, and knows who is signed in', async () => {
  const account = useAccountStore()
  const usage = effectScope().run(createUsageContext)!
  const changed = vi.fn()
  usage.watch(changed)
  const people = []
  // Four assignments make three changes: the third is a new object with the same values, which
  // must not be told again.
  for (const now of [person, { ...person, name: '' }, { ...person, name: '' }, undefined]) {
    account.account = now
    // Vue batches watchers by default, so without this wait several assignments could count as one
    // change.
    await nextTick()
    people.push((await usage.context()).person)
  }
  const [id, email] = [person.userId, person.email]
  const unnamed = { id, email, name: null }
  expect(people).toEqual([{ id, email, name: 'Ada' }, unnamed, unnamed, null])
  expect(changed).toHaveBeenCalledTimes(3)
})
