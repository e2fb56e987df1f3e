/*
 * Works in the gallery's notes as a user does, with real keys, pointer, input method and
 * clipboard, and compares the Markdown that the page shows for the empty note. One page often
 * serves several cases in turn, so each has to leave the note empty for the next. The page updates
 * in its own time, which is why results are mostly polled for and menus awaited before the next
 * key.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openGroup } from '../gallery/browser.ts'

const note = (page: Page) => page.getByRole('textbox', { name: 'Empty note' })
const report = (page: Page) => page.getByRole('textbox', { name: 'Note content' })
const markdown = (page: Page) => page.getByTestId('markdown').textContent()
const toolbar = (page: Page) => page.getByRole('toolbar', { name: 'Text formatting' })
const menu = (page: Page) => page.locator('.editor-menu-popup')
const log = async (page: Page) => (await page.getByTestId('log').textContent())?.split('\n') ?? []

async function openNote(): Promise<Page> {
  const page = await openGroup('documents')
  await note(page).click()
  return page
}

/** Types each text, and presses what begins with "!". */
async function write(page: Page, ...keys: string[]): Promise<void> {
  // `!Control+z` presses Control+z, while `text` is typed letter by letter. A text that itself
  // begins with "!" cannot be written this way.
  for (const key of keys) {
    if (key.startsWith('!')) await page.keyboard.press(key.slice(1))
    else await page.keyboard.type(key)
  }
}

/** Pastes as other programs put things on the clipboard, which a page itself cannot. */
function paste(page: Page, data: Record<string, string>): Promise<void> {
  // The function runs in the page and sees nothing of the test's scope, so the data goes along as
  // an argument.
  return note(page).evaluate((element, entries) => {
    const clipboardData = new DataTransfer()
    for (const [type, text] of Object.entries(entries)) clipboardData.setData(type, text)
    // The event has to bubble and be cancelable like a real one. Being made by a script, it
    // inserts nothing by itself: what appears was put there by the editor.
    const options = { clipboardData, bubbles: true, cancelable: true }
    element.dispatchEvent(new ClipboardEvent('paste', options))
  }, data)
}

async function clear(page: Page): Promise<void> {
  // The first Backspace deletes the selected content; the others turn a block that is left, such
  // as an empty heading or list item, back into a plain paragraph.
  await write(page, '!Control+a', '!Backspace', '!Backspace', '!Backspace')
  await expect.poll(() => markdown(page)).toBe('')
}

test('what is typed becomes what it writes', async () => {
  const page = await openNote()
  // In the nested list, Enter on the empty item after `b` moves it out one level, where `c` is
  // typed; the same again after `c` ends the list, and `d` is a paragraph. In code it takes three:
  // the empty lines made on the way out are not kept. The table shortcut makes three columns and
  // three rows below the text, with the caret in the first cell.
  const cases: [keys: string[], written: string][] = [
    [['# Plan', '!Enter', 'text'], '# Plan\n\ntext'],
    [['# Plan', '!Home', '!Backspace'], 'Plan'],
    [['**b** *i* `c` ~~s~~ t'], '**b** *i* `c` ~~s~~ t'],
    [
      ['- a', '!Enter', '!Tab', 'b', '!Enter', '!Enter', 'c', '!Enter', '!Enter', 'd'],
      '- a\n    - b\n- c\n\nd',
    ],
    [['- [x] a', '!Enter', 'b'], '- [x] a\n- [ ] b'],
    [['- a', '!Enter', '!Enter', '- [ ] b', '!Enter', 'c'], '- a\n\n- [ ] b\n- [ ] c'],
    [['```js', '!Enter', 'x **y**', '!Enter', '!Enter', '!Enter', 'z'], '```js\nx **y**\n```\n\nz'],
    [
      ['```', '!Enter', 'a', '!Tab', 'b', '!Control+Home', '!ArrowUp', 'up'],
      'up\n\n```\na\tb\n```',
    ],
    [['[x](https://example.com)y'], '[x](https://example.com)y'],
    [['[[New plan]] soon'], '[[New plan]] soon'],
    [
      ['a b', '!Control+Alt+t', 'c', '!Tab', 'd'],
      'a b\n\n| c | d |  |\n| --- | --- | --- |\n|  |  |  |\n|  |  |  |\n',
    ],
  ]
  for (const [keys, written] of cases) {
    await write(page, ...keys)
    // All cases run in one test, so the message names the keys of the one that failed.
    await expect.poll(() => markdown(page), { message: keys.join(' ') }).toBe(written)
    await clear(page)
  }
})

test('undo gives back what was typed before it became something else', async () => {
  const page = await openNote()
  const failures: string[] = []
  // An exception in the page does not fail a test by itself, so they are gathered here and checked
  // at the end.
  page.on('pageerror', ({ message }) => failures.push(message))
  const mentions = note(page).locator('.zarvo-mention')
  for (const [keys, before] of [
    [['[[Plan]]'], '[[Plan]]'],
    [['With @pau', '!Enter'], 'With @pau'],
    [['# '], '# '],
  ] as const) {
    // One undo must take back only the conversion: `[[Plan]]` returns as typed characters, not as
    // an empty note.
    await write(page, ...keys, '!Control+z')
    await expect.poll(() => note(page).textContent()).toBe(before)
    expect(await mentions.count()).toBe(0)
    await write(page, '!Escape')
    await note(page).click()
    await clear(page)
  }
  expect(failures).toEqual([])
})

test('"/" offers the blocks, and stands for itself once they were declined', async () => {
  const page = await openNote()
  await write(page, '/')
  await expect.poll(() => menu(page).count()).toBe(1)
  await write(page, 'hea', '!Enter', 'Title', '!Enter', '/')
  await expect.poll(() => menu(page).count()).toBe(1)
  // The "/" that opened the menu goes away with Escape, so the result has just the one typed after
  // it, and neither that nor the later one opens the menu again.
  await write(page, '!Escape', '/etc and a / b')
  expect(await menu(page).count()).toBe(0)
  expect(await markdown(page)).toBe('# Title\n\n/etc and a / b')
})

test('a block is chosen by its name, however fast that is typed', async () => {
  const page = await openNote()
  // Without a pause the letters arrive before the menu can be ready; with 60 ms between them they
  // go through the open menu. Both must choose the same block, including the blank within its
  // name.
  for (const pause of [0, 60]) {
    await page.keyboard.type('/heading 2', { delay: pause })
    await write(page, '!Enter', 'Beds', '!Enter', '/quo', '!Enter', 'Dig', '!Enter', '!Enter')
    // Only the beginning is compared, since the two Enters after `Dig` leave the quote and may
    // leave an empty paragraph.
    expect(await markdown(page)).toMatch(/^## Beds\n\n> Dig/)
    await clear(page)
  }
})

// `/home` fits a heading up to `/h` and stops fitting at `/ho`, so what was typed until then has
// to move into the text without losing a letter.
test.each(['/tmp is full', '/home is here', '/ alone', '/to do'])(
  '%j is text from the letter on that no block begins with',
  async (text) => {
    const page = await openNote()
    await write(page, '/')
    await menu(page).waitFor()
    // The "/" is there already, so only the rest is typed. The expected text has two paragraphs:
    // this one, written with the menu open, and the one written at full speed.
    await write(page, text.slice(1))
    // Whoever types faster than the blocks are offered means text too.
    await write(page, '!Enter', text)
    await expect.poll(() => markdown(page)).toBe(`${text}\n\n${text}`)
  },
)

test('what is pasted behind a "/" comes into the text, and the "/" before it', async () => {
  const page = await openNote()
  // Cutting the words puts them on the real clipboard. The `paste` helper sends its event to the
  // note, whereas Control+v goes to whatever has the focus while the menu is open.
  await write(page, 'tmp/notes', '!Control+a', '!Control+x', '/')
  await menu(page).waitFor()
  await write(page, '!Control+v', ' too')
  await expect.poll(() => markdown(page)).toBe('/tmp/notes too')
})

test('an input method writes as the keys do', async () => {
  const page = await openNote()
  const device = await page.context().newCDPSession(page)
  // Each text replaces the one composed before it, and the last is committed: `に`, `にほ`, `日本`
  // leaves just `日本`.
  const compose = async (...texts: string[]) => {
    for (const text of texts) {
      const caret = { selectionStart: text.length, selectionEnd: text.length }
      await device.send('Input.imeSetComposition', { text, ...caret })
    }
    await device.send('Input.insertText', { text: texts.at(-1) ?? '' })
  }
  await write(page, 'a ')
  await compose('に', 'にほ', '日本')
  await write(page, ' b', '!Enter')
  // A "/" that comes from an input method has to open the menu like a typed one.
  await compose('/')
  await expect.poll(() => menu(page).count()).toBe(1)
  await write(page, 'quo', '!Enter', 'c')
  expect(await markdown(page)).toBe('a 日本 b\n\n> c')
  // The undos take back the quote and its text, and stop at the empty paragraph: the composed word
  // before it stays whole.
  await write(page, '!Control+z', '!Control+z', '!Control+z')
  expect(await markdown(page)).toBe('a 日本 b\n')

  await write(page, '!Enter', '/')
  await menu(page).waitFor()
  // `Process` is the key a browser reports when an input method handles the press. The composition
  // begun with the menu open matches no block, so it ends up in the text behind its "/".
  await device.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Process' })
  await compose('に', '日')
  await expect.poll(() => markdown(page)).toMatch(/\n\/日$/)
})

test('the tools show over selected words and keep the selection', async () => {
  const page = await openGroup('documents')
  const words = report(page).locator('p', { hasText: 'The new editor' })
  // The position puts the double click on the word "editor", which the later checks expect to be
  // selected.
  await words.dblclick({ position: { x: 100, y: 10 } })
  await toolbar(page).waitFor()
  const [tools, line] = [await toolbar(page).boundingBox(), await words.boundingBox()]
  // The lower edge of the toolbar has to lie above the upper edge of the paragraph, so that it
  // covers none of the selected words.
  expect((tools?.y ?? 0) + (tools?.height ?? 0)).toBeLessThan(line?.y ?? 0)

  const bold = toolbar(page).getByRole('button', { name: 'bold' })
  await bold.click()
  await expect.poll(() => bold.getAttribute('aria-pressed')).toBe('true')
  expect(await words.locator('strong').textContent()).toBe('editor')

  await write(page, '!Alt+F10', '!ArrowRight', '!ArrowRight', '!Enter')
  expect(await words.locator('.zarvo-document-italic').count()).toBe(2)
  // Escape hides the toolbar and leaves the selection as it was. It comes back once the selection
  // changes, and goes when an arrow key collapses it.
  await write(page, '!Alt+F10', '!Escape')
  expect(await toolbar(page).isVisible()).toBe(false)
  expect(await page.evaluate(() => String(getSelection()))).toBe('editor')
  await write(page, '!Shift+ArrowRight')
  await toolbar(page).waitFor()
  await write(page, '!ArrowRight')
  await expect.poll(() => toolbar(page).isVisible()).toBe(false)
})

test('the table menu sits on the corner of the cell and tells what is selected', async () => {
  const page = await openGroup('documents')
  const options = page.getByRole('button', { name: 'Table options' })
  const cell = (text: string) => report(page).locator('td', { hasText: text })
  await cell('88 MB').click()
  await options.waitFor()
  const [button, box] = [await options.boundingBox(), await cell('88 MB').boundingBox()]
  // The button is centred on the cell's upper edge, within two pixels.
  const middle = (button?.y ?? 0) + (button?.height ?? 0) / 2
  expect(Math.abs(middle - (box?.y ?? 0))).toBeLessThan(2)

  // Dragging from one cell to another selects the rectangle between them, here two rows by two
  // columns, and the menu's entries count them.
  await cell('Linux').hover()
  await page.mouse.down()
  await cell('1.4.0').nth(1).hover()
  await page.mouse.up()
  await write(page, '!Alt+F10')
  const item = (name: string) => menu(page).getByText(name, { exact: true })
  await item('Delete 2 rows').waitFor()
  await item('Delete 2 columns').waitFor()
  await item('Delete 2 rows').click()
  expect(await report(page).locator('tr').count()).toBe(2)
})

test('mentions are offered while they are typed', async () => {
  const page = await openNote()
  const suggestions = page.getByRole('listbox', { name: 'Mentions' })
  await write(page, 'With @')
  await suggestions.waitFor()
  expect(await suggestions.getByRole('option').count()).toBe(4)
  await write(page, '!ArrowUp')
  // The focus stays in the note, which only names the active option by its id. The attribute
  // selector works for ids that would need escaping after a "#".
  const active = await note(page).getAttribute('aria-activedescendant')
  expect(await page.locator(`[id="${active}"]`).textContent()).toContain('Call the printer')
  await write(page, 'pau', '!Enter', 'and @re', '!Tab')
  await expect.poll(() => note(page).textContent()).toBe('With Paula Lima and @Research/')
  // Once Escape has closed the list, Enter starts a paragraph again and picks nothing.
  await write(page, '!Escape', 'x', '!Enter', 'next')
  expect(await suggestions.count()).toBe(0)
  expect(await note(page).locator('p').count()).toBe(2)

  // A mention is one piece to the caret, and to Backspace.
  const mention = note(page).locator('.zarvo-mention')
  await mention.click()
  expect(await log(page)).toContain('open "Paula Lima"')
  // `With ` takes five steps, and the sixth passes the whole mention.
  await write(page, '!Home', ...Array.from({ length: 6 }, () => '!ArrowRight'))
  // The first Backspace deletes the `y`, the second the mention at once, which leaves the two
  // blanks around it.
  await write(page, 'y', '!Backspace', '!Backspace')
  expect(await note(page).locator('p').first().textContent()).toBe('With  and @Research/x')
})

/**
 * Word writes list items as paragraphs: the level stands only in the `mso-list` style, and the
 * bullet is ordinary text in a span marked `Ignore`. The result needs the one and must drop the
 * other.
 */
const WORD = `<html><head><meta name=Generator content="Microsoft Word 15"></head><body lang=EN-US>
<h1>Report</h1><p class=MsoNormal style='text-align:justify;color:red'>Hello <b>World</b></p>
<p class=MsoListParagraphCxSpFirst style='mso-list:l0 level1 lfo1'><span style='font-family:Symbol'><span style='mso-list:Ignore'>·<span>&nbsp;</span></span></span>Apples</p>
<p class=MsoListParagraphCxSpLast style='mso-list:l0 level2 lfo1'><span><span style='mso-list:Ignore'>o<span>&nbsp;</span></span></span>Green</p></body></html>`

/**
 * The `b` with normal weight must not come out bold, and colours and the paragraph's alignment are
 * to vanish.
 */
const WEB = `<h2 style="color:#24292f">Getting <span style="background:yellow">started</span></h2>
<p style="text-align:center">Get <a href="https://example.com/a">it</a>, <b style="font-weight:normal">then</b> <strong>run</strong>.</p>
<ul><li>One<ul><li>Deep</li></ul></li></ul><pre><code>a = 1\nb = 2</code></pre>`

/**
 * Alignment is the one style that a cell keeps, as `:-:` in the Markdown. The cell across two
 * columns becomes `All` and an empty one, so that each row has the same width.
 */
const SHEET = `<table width=192><col width=64 span=2><tr height=20><td style="background:#FF0;text-align:center">Name</td><td>Sum</td></tr>
<tr><td>North</td><td style="color:red">12</td></tr><tr><th colspan=2>All</th></tr></table>`

const ROWS = '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>'

test('whatever is pasted becomes a clean document', async () => {
  const page = await openNote()
  // Where a block cannot hold another, the inner one gives way: in a quote or a cell a table turns
  // into lines with bars, which a cell escapes as `\\|`. In a list the table splits it, and the
  // second part goes on counting at 2. A refused address costs only the link; its words and their
  // bold type stay.
  const cases: [name: string, data: Record<string, string>, written: string][] = [
    [
      'a word processor',
      { 'text/html': WORD },
      '# Report\n\nHello **World**\n\n- Apples\n    - Green',
    ],
    [
      'a web page',
      { 'text/html': WEB },
      '## Getting started\n\nGet [it](https://example.com/a), then **run**.\n\n- One\n    - Deep\n\n```\na = 1\nb = 2\n```',
    ],
    [
      'a spreadsheet',
      { 'text/html': SHEET, 'text/plain': 'Name\tSum\nNorth\t12' },
      '| Name | Sum |\n| :-: | --- |\n| North | 12 |\n| All |  |',
    ],
    [
      'a table in a list',
      { 'text/html': `<ol><li>one${ROWS}</li><li>two</li></ol>` },
      '1. one\n\n| a | b |\n| --- | --- |\n| c | d |\n\n2. two',
    ],
    [
      'blocks in a quote',
      { 'text/html': `<blockquote><p>one</p><ul><li>two</li></ul>${ROWS}</blockquote>` },
      '> one\n> two\n> a | b\n> c | d',
    ],
    [
      'captions and summaries',
      {
        'text/html': `<details><summary>one</summary>two</details>${ROWS.replace('>', '><caption>three</caption>')}`,
      },
      'one\n\ntwo\n\nthree\n\n| a | b |\n| --- | --- |\n| c | d |',
    ],
    ['paragraphs in a heading', { 'text/html': '<h1><p>one</p><p>two</p></h1>' }, '# one<br>two'],
    [
      'a table in a table',
      { 'text/html': `<table><tr><td>one${ROWS}</td></tr></table>` },
      '| one<br>a \\| b<br>c \\| d |\n| --- |',
    ],
    ['cells as text', { 'text/plain': 'a\tb\r\n1\t2\r\n' }, '| a | b |\n| --- | --- |\n| 1 | 2 |'],
    ['Markdown', { 'text/plain': '# A\r\n\r\n- b\r\n- [[C]]' }, '# A\n\n- b\n- [[C]]'],
    [
      'links that run something or open a file',
      {
        'text/html':
          '<a href="javascript:alert(1)">Run</a> <a href="https://example.com/">it</a><p>Our <a href="file:///home/ana"><b>folder</b></a></p>',
      },
      'Run [it](https://example.com/)\n\nOur **folder**',
    ],
    ['a refused link in Markdown', { 'text/plain': '# [A](data:text/html,a)' }, '# A'],
    ['words', { 'text/plain': 'one\n\ntwo' }, 'one\n\ntwo'],
  ]
  for (const [name, data, written] of cases) {
    await paste(page, data)
    await expect.poll(() => markdown(page), { message: name }).toBe(written)
    // Nothing outside of table cells may carry an inline style over from the source, even where
    // the Markdown would not show it.
    expect(await note(page).locator('[style]:not(th, td)').count(), name).toBe(0)
    await clear(page)
  }
})

test('a table among other blocks is pasted into a cell as text', async () => {
  const page = await openNote()
  await write(page, '!Control+Alt+t')
  // The paragraph and the rows end up in the first cell, as lines joined by `<br>`, and the table
  // around them keeps its three columns.
  await paste(page, { 'text/html': `<p>one</p>${ROWS}` })
  await expect.poll(() => markdown(page)).toContain('| one<br>a \\| b<br>c \\| d |  |  |')
})

test('a pasted address links the selected words, and anything else takes their place', async () => {
  const page = await openNote()
  for (const [text, written] of [
    ['https://example.com', 'see [here](https://example.com)'],
    ['?', 'see ?'],
  ] as const) {
    // The toolbar of the case before has to be gone first, or the wait below would be met by it
    // and not by the new selection.
    await toolbar(page).waitFor({ state: 'hidden' })
    await write(page, 'see here', '!Control+Shift+ArrowLeft')
    // The editor has heard of the selection.
    await toolbar(page).waitFor()
    // An address keeps `here` and links it, while `?` replaces the word.
    await paste(page, { 'text/plain': text })
    await expect.poll(() => markdown(page)).toBe(written)
    await clear(page)
  }
})

test('what is copied from one note to another keeps its mentions', async () => {
  const page = await openGroup('documents')
  // The test copies and pastes with real keys, so the browser must allow the page its clipboard.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  // Pressing a mention opens it, so the click lands further right in the item.
  await report(page)
    .locator('li', { hasText: 'Call the printer' })
    .first()
    .click({ position: { x: 260, y: 10 } })
  await write(page, '!Home', '!Shift+End', '!Control+c')
  await note(page).click()
  await write(page, '!Control+v')
  await expect
    .poll(() => markdown(page))
    .toMatch(/^- \[ \] \[Call the printer\]\(zarvo:.*\) about the paper$/)
  // Control+Shift+v pastes without formats, so the mention comes back as its mere label. Whether
  // the item's checkbox outlives the replacement is left open.
  await write(page, '!Control+a', '!Control+Shift+v')
  await expect.poll(() => markdown(page)).toMatch(/^(- \[ \] )?Call the printer about the paper$/)
})
