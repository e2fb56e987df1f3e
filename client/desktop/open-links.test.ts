/*
 * Checks which addresses parse as open links, and whether OpenLinks holds a link or pushes it as
 * the page asks and loads anew.
 */
import type { OpenLink } from '@zarvo/contracts/daemon/shell'
import { expect, test } from 'vitest'
import { OpenLinks, parseOpenLink } from './open-links.ts'

// The pattern must match the whole address, in this case of letters: a second parameter, a 65th
// character or a final newline makes it no link.
test.each([
  ['zarvo://open/s1/r1', { storeId: 's1', resourceId: 'r1' }],
  ['zarvo://open/s1/r1/', { storeId: 's1', resourceId: 'r1' }],
  ['zarvo://open/s1/r1?comment=c1', { storeId: 's1', resourceId: 'r1', commentId: 'c1' }],
  ['zarvo://open/s1/r1?comment=c1&x=1', undefined],
  ['zarvo://open/s1', undefined],
  [`zarvo://open/s1/${'r'.repeat(65)}`, undefined],
  ['ZARVO://open/s1/r1', undefined],
  ['zarvo://open/s1/r1\n', undefined],
])('reads %j', (address, link) => {
  expect(parseOpenLink(address)).toEqual(link)
})

test('a link waits for a page that asks, and is never lost while a page loads', () => {
  const pushed: OpenLink[] = []
  // `push` returns the new length, so this page counts as present.
  const links = new OpenLinks((link) => pushed.push(link) > 0)
  const receive = (item: string) => links.receive(`zarvo://open/store/${item}`)

  receive('first')
  receive('second')
  expect(links.take()?.resourceId).toBe('second')
  expect(links.take()).toBeUndefined()
  receive('third')
  // From here the page has to ask again, so the fourth link is held although a push would succeed.
  links.pageLoads()
  receive('fourth')
  expect(pushed.map(({ resourceId }) => resourceId)).toEqual(['third'])
  expect(links.take()?.resourceId).toBe('fourth')
})
