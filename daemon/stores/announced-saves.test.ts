/*
 * Checks how saves are joined and cut, with each announcement reduced to its start, its end and
 * its number of Desks.
 */
import { expect, test } from 'vitest'
import { announcedSaves } from './announced-saves.ts'

const desks = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => `desk-${from + index}`)
const told = (after: number, saves: { sequence: number; workIds: string[] }[]) =>
  announcedSaves('store', after, saves).map(({ after, cursor, workIds }) => [
    after,
    cursor,
    workIds.length,
  ])

test('saves join into one stretch as long as it touches at most 64 Desks', () => {
  // The first two overlap and make 60 Desks. The third would make 70, so the stretch ends at 6;
  // the fourth adds no new Desk and only moves the end to 8.
  const saves = [
    { sequence: 5, workIds: desks(0, 40) },
    { sequence: 6, workIds: desks(20, 40) },
    { sequence: 7, workIds: desks(60, 10) },
    { sequence: 8, workIds: desks(60, 1) },
  ]
  expect(told(4, saves)).toEqual([
    [4, 6, 60],
    [6, 8, 10],
  ])
})

test('a save that touches more Desks is told in several lines of one stretch', () => {
  expect(told(0, [{ sequence: 1, workIds: desks(0, 130) }])).toEqual([
    [0, 1, 64],
    [0, 1, 64],
    [0, 1, 2],
  ])
})

test('a save that touched no Desk is told with the next one that did', () => {
  const silent = { sequence: 3, workIds: [] }
  expect(told(2, [silent])).toEqual([])
  // The silent save moves no start, so the line reaches from 2 to 4.
  expect(told(2, [silent, { sequence: 4, workIds: desks(0, 1) }])).toEqual([[2, 4, 1]])
})
