import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { useWebLinkSavesStore } from './saves.ts'

beforeEach(() => setActivePinia(createPinia()))

const page = (url: string) => ({ url, title: 'A page' })

test('asks for one page at a time, while something draws the dialog', async () => {
  const saves = useWebLinkSavesStore()
  await expect(saves.ask(page('https://example.com'))).rejects.toThrow(
    'Save to Desk is unavailable here.',
  )
  const hosts = [saves.host(), saves.host()]
  const first = saves.ask(page('https://example.com/1'))
  const second = saves.ask(page('https://example.com/2'))
  expect(await first).toBe(false)
  expect(saves.request).toMatchObject(page('https://example.com/2'))
  saves.answer(true)
  expect([await second, saves.request]).toEqual([true, undefined])

  const third = saves.ask(page('https://example.com/3'))
  hosts[0]!()
  hosts[0]!()
  expect(saves.request).toBeDefined()
  hosts[1]!()
  expect(await third).toBe(false)
})
