/*
 * Checks where popups are placed and how they are titled, with fixed rectangles and addresses in
 * place of real displays and pages.
 */
import { expect, test, vi } from 'vitest'
import { popupTitle } from './page-rules.ts'
import { placePopup } from './popup-place.ts'

// Vitest hoists this above the imports, so the modules under test get the replacement too.
vi.mock('electron', () => import('@zarvo/desktop-runtime'))

const left = { x: 0, y: 0, width: 1000, height: 800 }
const right = { x: 1000, y: 0, width: 1000, height: 800 }
/**
 * Lies on the right display. A popup 500 wide is centred at 1100 + (600 - 500) / 2 = 1150; one cut
 * at 800 + 390 = 1190 moves back to 1000 - 390 = 610.
 */
const owner = { x: 1100, y: 100, width: 600, height: 600 }

test.each([
  ['over its owner without a place', { width: 500, height: 600 }, [1150, 100, 500, 600]],
  ['on the display it asks for', { x: 100, y: 100, width: 300, height: 300 }, [100, 100, 300, 300]],
  [
    'whole, where it would be cut',
    { x: 800, y: 700, width: 390, height: 100 },
    [610, 700, 390, 100],
  ],
  [
    'over its owner instead of nowhere',
    { x: 9000, y: 0, width: 500, height: 600 },
    [1150, 100, 500, 600],
  ],
  ['never too small to see', { x: 5, y: 5, width: 50, height: 50 }, [5, 5, 100, 100]],
])('a popup opens %s', (_case, request, [x, y, width, height]) => {
  expect(placePopup(request, [left, right], owner)).toEqual({ x, y, width, height })
})

test('the title of a popup always names its host', () => {
  expect(popupTitle('https://zarvo.example/a', 'Your bank')).toBe('zarvo.example — Your bank')
  expect(popupTitle('https://zarvo.example/a', 'https://zarvo.example/a')).toBe('zarvo.example')
  expect(popupTitle('https://zarvo.example/a', ' ')).toBe('zarvo.example')
})
