/*
 * Tries the device key in two pages of a real browser that share one origin, and so one key
 * database and one lock. Both ask for the key at once, then one erases it while the other still
 * has the database open.
 */
import { expect, it } from 'vitest'
import { openBrowser } from '../../../tests/browser.ts'
import { relayScript } from '../../../tests/channels/page-script.ts'
import type * as relay from './index.ts'

interface Page {
  relay: typeof relay
}

it('makes one key for all pages, which cannot be taken out, and erases it when the person signs out', async () => {
  const browser = await openBrowser()
  // Every request gets an empty page, so no server has to run.
  await browser.route('**', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
  const script = await relayScript()
  const open = async () => {
    const page = await browser.newPage()
    await page.goto('http://localhost/')
    // Comes after the navigation, which would discard the globals that the script sets.
    await page.evaluate(script)
    return page
  }
  const pages = [await open(), await open()] as const
  const fingerprint = async (page: (typeof pages)[0]) =>
    page.evaluate(async () => {
      const { relayChannel } = (globalThis as unknown as Page).relay
      const keys = relayChannel.indexedDeviceKeys('ada')
      return (await relayChannel.deviceKey(keys)).fingerprint
    })
  // Started together, so that both may find no key; the lock lets the second load what the first
  // saved.
  const [first, second] = await Promise.all(pages.map(fingerprint))
  expect(first).toBe(second)

  const outcome = await pages[0].evaluate(async () => {
    const { relayChannel } = (globalThis as unknown as Page).relay
    const keys = relayChannel.indexedDeviceKeys('ada')
    const { privateKey } = (await keys.load())!
    // The key is generated as not extractable, so the export rejects and gives undefined.
    const taken = await crypto.subtle.exportKey('pkcs8', privateKey).catch(() => undefined)
    // The other page has the database open.
    await keys.clear()
    return { taken, left: await keys.load() }
  })
  expect(outcome).toEqual({ taken: undefined, left: undefined })
  // The second page closed its connection for the deletion; asking again makes a new key.
  expect(await fingerprint(pages[1])).not.toBe(first)
})
