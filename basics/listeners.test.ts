/*
 * Registers a throwing listener ahead of two working ones and follows who hears each piece of
 * news.
 */
import { expect, it, vi } from 'vitest'
import { Listeners } from './listeners.ts'

it('tells all listeners, whatever one of them throws, until they leave', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const { add, tell } = new Listeners<string>()
  const heard: string[] = []
  const listen = (news: string) => void heard.push(news)
  add(() => {
    throw new Error('broken')
  })
  const leave = add(listen)
  add(listen)

  tell('first')
  leave()
  tell('second')
  // `listen` was added twice and `leave` removes one entry: two hear 'first', one hears 'second'.
  expect(heard).toEqual(['first', 'first', 'second'])
  expect(log).toHaveBeenCalledTimes(2)
  log.mockRestore()
})
