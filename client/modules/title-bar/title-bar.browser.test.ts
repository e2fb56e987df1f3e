/*
 * Runs the title bar module in a real browser page, since it relies on a canvas, computed styles
 * and a `ResizeObserver`. One test compares colours converted by `hex` with their expected
 * notation; the other puts a recording bridge on `window` and checks which reports `sync` and
 * `follow` send, and in which order.
 */
import type { TitleBarReport } from '@zarvo/contracts/daemon/shell'
import { pageModule, openGroup } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'

const open = async () => {
  const page = await openGroup('basics')
  return pageModule<typeof import('./index.ts')>(page, 'title-bar')
}

test('colours are told in the one notation that the shell takes', async () => {
  const colors = {
    'rgb(255, 0, 0)': '#ff0000',
    white: '#ffffff',
    'oklch(1 0 0)': '#ffffff',
    'rgb(255 0 51 / 0.8)': '#ff0033',
    '': '#f7f7f7',
    'no colour': '#f7f7f7',
  }
  const titleBar = await open()
  const told = await titleBar.evaluate(
    ({ hex }, names) => names.map((name) => [name, hex(name, '#f7f7f7')]),
    Object.keys(colors),
  )
  expect(Object.fromEntries(told)).toEqual(colors)
})

test('the buttons follow the header that shows, and the theme', async () => {
  const titleBar = await open()
  const sent = await titleBar.evaluate(async ({ sync, follow }) => {
    const reports: TitleBarReport[] = []
    const bridge = { setTitleBar: (report: TitleBarReport) => reports.push(report) }
    Object.assign(window, { zarvo: bridge })
    const headerOf = (height: number) => {
      const element = document.createElement('header')
      // If the border counts towards the height, the inner height reported is one less: 41 gives
      // 40.
      element.style.cssText = `height: ${height}px; border-top: 1px solid`
      return document.body.appendChild(element)
    }

    sync()
    // The second call finds the same report and sends nothing.
    sync()
    const first = headerOf(41)
    const leaveFirst = follow(first)
    first.style.height = '49px'
    // The observer answers later, so the new height has to arrive before another header takes
    // over.
    while (reports.length < 3) await new Promise(requestAnimationFrame)
    const leaveSecond = follow(headerOf(31))
    // Leaving the first header must not clear the second, which is followed by now.
    leaveFirst()
    document.documentElement.style.setProperty('--ed-background', 'rgb(1, 2, 3)')
    sync()
    leaveSecond()
    sync()
    return reports.map(({ color, height }) => [color, height])
  })
  expect(sent).toEqual([
    ['#f7f7f7', undefined],
    ['#f7f7f7', 40],
    ['#f7f7f7', 48],
    ['#f7f7f7', 30],
    ['#010203', 30],
    ['#010203', undefined],
  ])
})
