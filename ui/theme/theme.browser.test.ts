/*
 * Runs the theme module inside a real page, because it works on the document's attributes, inline
 * styles and computed values. The callbacks given to evaluate execute in that page, so they hand
 * back plain data and the expectations run outside.
 */
import { expect, test } from 'vitest'
import { pageModule, openGroup } from '../gallery/browser.ts'

const openTheme = async () =>
  pageModule<typeof import('./index.ts')>(await openGroup('icons'), 'theme')

test('a theme leaves the page as it found it', async () => {
  const theme = await openTheme()
  const { before, during, after } = await theme.evaluate(async ({ applyTheme }) => {
    const root = document.documentElement
    // Sets up a different case for each thing to restore: an absent attribute, one that is
    // present, and a token with a priority.
    root.removeAttribute('data-theme')
    root.toggleAttribute('data-sheets', true)
    root.style.setProperty('--ed-card', 'pink', 'important')
    const state = () => [
      root.getAttribute('data-theme'),
      root.hasAttribute('data-sheets'),
      root.style.cssText,
    ]
    const before = state()
    const restore = applyTheme({
      colorScheme: 'dark',
      tokens: { '--ed-card': 'navy', '--ed-muted': 'blue', '--ed-content-red': 'green' },
    })
    const during = state()
    restore()
    return { before, during, after: state() }
  })
  // Sheets go off because the theme does not mention them, the old priority is gone, and
  // --ed-content-red is missing because it is not a token that a theme may set.
  expect(during).toEqual(['dark', false, '--ed-card: navy; --ed-muted: blue;'])
  expect(after).toEqual(before)
})

test('a watcher hears one snapshot for many changes and none for no change', async () => {
  const theme = await openTheme()
  const heard = await theme.evaluate(async ({ watchTheme, terminalTheme }) => {
    const root = document.documentElement
    const cards: (string | undefined)[] = []
    // Changes are reported in an animation frame, so waiting for three leaves room for the report
    // to arrive, or to prove absent.
    const frames = async () => {
      for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
    }
    const stop = watchTheme((snapshot) => cards.push(terminalTheme(snapshot).background))
    for (let shade = 0; shade < 10; shade++) root.style.setProperty('--ed-card', `#00000${shade}`)
    await frames()
    // This wakes the watcher, but the snapshot reads the same as the last one sent, so nothing is
    // reported.
    root.style.setProperty('--unrelated', '1')
    await frames()
    stop()
    root.style.setProperty('--ed-card', 'red')
    await frames()
    return cards
  })
  // The first value comes from the call made at once on watching; the ten writes fall into one
  // frame and yield only the last shade.
  expect(heard).toEqual(['#fff', '#000009'])
})

test('a contrast theme of the system still shows what is selected and switched on', async () => {
  const page = await openGroup('settings')
  await page.emulateMedia({ forcedColors: 'active' })
  // Forced colours replace the page's own backgrounds with system ones, so states told apart by
  // fill alone could end up looking alike.
  const fill = (name: string) =>
    page
      .getByRole('switch', { name, exact: true })
      .evaluate((element) => getComputedStyle(element).backgroundColor)
  expect(await fill('On')).not.toBe(await fill('Off'))

  const trees = await openGroup('trees')
  // Media emulation belongs to one page, so the second page needs its own.
  await trees.emulateMedia({ forcedColors: 'active' })
  const [selected, resting] = await Promise.all(
    ['Selected', 'Resting'].map((name) =>
      trees
        .getByRole('treeitem', { name })
        .evaluate((element) => getComputedStyle(element).backgroundColor),
    ),
  )
  expect(selected).not.toBe(resting)
})
