/*
 * Checks the pin store together with the localStorage behind it.
 */
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { useWorkPinsStore } from './pins.ts'

test('each person’s home has its own pins, in the order in which they were made', () => {
  const store = useWorkPinsStore(createPinia())
  store.load('ada')
  // The second b unpins it and the third pins it anew, at the end.
  for (const id of ['a', 'b', 'c', 'b', 'b']) store.toggle(id)
  expect(store.pins).toEqual(['a', 'c', 'b'])
  store.load('grace')
  expect(store.pins).toEqual([])
  store.load('ada')
  expect(store.pins).toEqual(['a', 'c', 'b'])

  // Broken JSON counts as no pins, and the next toggle overwrites it.
  localStorage.setItem('work-pins:alan', '{"spoilt"')
  store.load('alan')
  store.toggle('a')
  expect(localStorage.getItem('work-pins:alan')).toBe('["a"]')
})
