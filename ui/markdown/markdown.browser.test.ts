/*
 * Drives the gallery's Markdown editors in a real browser and checks what a person would notice:
 * the source text, how lines show, and where the caret stands. Most tests load a text through the
 * source mode, go back to the live one, and then use keys and presses as a person would. The
 * helpers read all of this from the page and not from the editor's state. Steps inside a test
 * build on each other, since the text, caret, focus and undo history carry over. Where two editors
 * share a text or an input method is at work, the result is polled, as it may arrive later.
 */
import type { LexicalEditor, TextNode } from 'lexical'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { accessibilityFindings, openGroup } from '../gallery/browser.ts'

const surface = (page: Page) => page.getByRole('textbox', { name: 'Kitchen plan' })

/** Puts another text into the gallery's editor. */
async function write(page: Page, text: string): Promise<void> {
  // The text goes in by way of the source mode, because filling that field replaces everything at
  // once. The live mode has to come back last, as the other helpers read the live surface.
  await page.getByRole('button', { name: 'source' }).click()
  await page.getByRole('textbox', { name: 'Source' }).fill(text)
  await page.getByRole('button', { name: 'live' }).click()
  await page.evaluate(() => window.scrollTo(0, 0))
}

async function openText(text: string): Promise<Page> {
  const page = await openGroup('markdown')
  await write(page, text)
  return page
}

/**
 * Text content does not depend on what is visible, so this gives the whole source, with the lines
 * that are hidden behind a preview or too far away to be drawn.
 */
const textOf = (page: Page) => page.locator('[data-code]').textContent()

/** How each line of the document shows. */
const states = (page: Page) =>
  surface(page).evaluate((root) =>
    Array.from(root.children, (line) => (line as HTMLElement).dataset.state).join(' '),
  )

/** The caret's line and column. */
const caret = (page: Page) =>
  surface(page).evaluate((root) => {
    // The offset counts within the focused node, so it equals the column while a line's source is
    // a single text node. In an empty line the node is an element and the offset 0. A caret
    // outside the surface gives line -1.
    const { focusNode, focusOffset } = getSelection()!
    const element = focusNode instanceof Element ? focusNode : focusNode?.parentElement
    return [Array.from(root.children).findIndex((line) => line.contains(element!)), focusOffset]
  })

async function press(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key)
}

/** Puts the caret at a line's start, or at its end. */
async function goTo(page: Page, line: number, edge: 'Home' | 'End') {
  // One ArrowDown is pressed for each line, so the lines on the way must not wrap: in a wrapped
  // line the key goes down by one row. Focus comes first, since the keys go to whatever has it.
  await surface(page).focus()
  await press(page, 'Control+Home', ...Array<string>(line).fill('ArrowDown'), edge)
}

test('shows every block rendered but the one that is written in', async () => {
  const page = await openText('# Title\n\none\ntwo *2*\n\n- a\n- b\n- c\n\n| x |\n| - |\n| y |')
  const closed = 'preview preview preview preview preview preview hidden hidden hidden preview'
  expect(await states(page)).toBe(`${closed} hidden hidden`)
  expect(await surface(page).locator('em:visible').textContent()).toBe('2')

  // A paragraph's lines open one by one, a list as a whole.
  await surface(page).getByText('two').and(page.locator('p')).click()
  expect(await states(page)).toMatch(/^preview preview preview source preview preview hidden/)
  await page.keyboard.type('!')
  expect(await textOf(page)).toContain('!')
  await surface(page).locator('li', { hasText: 'c' }).click()
  expect(await states(page)).toMatch(/^(preview ){5}(source ){4}preview/)
  // The press lands in the line under the pointer, which is not the block's first.
  expect((await caret(page))[0]).toBe(7)

  // A selection opens all that it touches.
  await goTo(page, 2, 'Home')
  await press(page, 'Shift+ArrowDown')
  expect(await states(page)).toMatch(/^preview preview source source preview preview/)
  // Focus outside the text closes the open blocks, so the states are those from before the first
  // press.
  await page.getByRole('button', { name: 'Table' }).focus()
  expect(await states(page)).toBe(`${closed} hidden hidden`)
})

test('takes the focus and every press around the text', async () => {
  const page = await openText('# Title\n\none\n- a\n- b')
  await surface(page).focus()
  await page.keyboard.type('1')
  expect(await textOf(page)).toMatch(/^1# Title/)
  // The press takes the focus away. When it returns, the caret is still behind the 1, so the 2
  // lands there and not at the start.
  await page.getByRole('heading', { name: 'Modes' }).click()
  await surface(page).focus()
  await page.keyboard.type('2')
  expect(await textOf(page)).toMatch(/^12# Title/)

  const { x, y, width, height } = (await surface(page).boundingBox())!
  const line = (await surface(page).locator('p:visible').boundingBox())!
  const presses: [x: number, y: number, text: RegExp][] = [
    [x + width / 2, y + height / 2, /- b!$/],
    [x + 3, line.y + 5, /^!one$/m],
    [x + width - 3, line.y + 5, /^!one!$/m],
  ]
  // The first press lies below the text, so the nearest line is the last one and the mark lands at
  // its end. The other two lie at the left and right edges of the paragraph. The mark from the
  // second is still there at the third, hence the two in its pattern.
  for (const [left, top, text] of presses) {
    await page.mouse.click(left, top)
    await page.keyboard.type('!')
    expect(await textOf(page)).toMatch(text)
  }
})

test('moves the caret through previews', async () => {
  // 299 characters, enough to wrap into several rows.
  const long = 'word '.repeat(60).trim()
  const page = await openText(`first line\n\nab\n# Heading\n${long}\n\n- x\n- last`)
  await goTo(page, 0, 'Home')
  // Four steps to the right set the column that the caret heads for. It shows as 0 in the blank
  // line and 2 in "ab", and is 4 again in the heading.
  await press(page, 'ArrowRight', 'ArrowRight', 'ArrowRight', 'ArrowRight')
  const steps: [key: string, line: number, column: number][] = [
    // Shorter lines on the way do not change where the caret is heading.
    ['ArrowDown', 1, 0],
    ['ArrowDown', 2, 2],
    ['ArrowDown', 3, 4],
    ['ArrowLeft', 3, 3],
    ['ArrowUp', 2, 2],
    ['ArrowRight', 3, 0],
    ['ArrowLeft', 2, 2],
    ['Control+ArrowRight', 3, 0],
    ['Control+End', 7, 6],
    ['Control+Home', 0, 0],
    ['PageDown', 7, 0],
    ['ArrowUp', 6, 0],
    ['ArrowUp', 5, 0],
  ]
  // Every step starts where the one before ended, so their order matters. The key is passed as the
  // message, to tell which step failed.
  for (const [key, line, column] of steps) {
    await press(page, key)
    expect(await caret(page), key).toEqual([line, column])
  }
  // Into the last row of a wrapped line, and out of it by its first.
  await press(page, 'ArrowUp')
  const [line, column] = await caret(page)
  expect(line).toBe(4)
  expect(column).toBeGreaterThan(100)
  await press(page, 'ArrowUp')
  expect((await caret(page))[0]).toBe(4)
  // The selection grows from the wrapped line up into the heading, and both show their source. The
  // list below is not touched and stays a preview with one hidden line.
  await press(page, 'End', 'Shift+ArrowUp', 'Shift+ArrowUp', 'Shift+ArrowUp', 'Shift+ArrowUp')
  expect(await states(page)).toMatch(/source source preview preview hidden$/)
})

const TABLE = '| a | b |\n| - | - |\n| c | d |\n\nend'
/**
 * Cells are padded to three characters, the width of the dashes. In "| a   | b   |" the first
 * cell's text ends at column 3 and the second's at column 9, which are the carets expected below;
 * an empty first cell has its caret at column 2.
 */
const row = (...cells: string[]) => `| ${cells.map((cell) => cell.padEnd(3)).join(' | ')} |`
const aligned = [row('a', 'b'), row('---', '---'), row('c', 'd')]

test('goes through the cells of a table with Tab and Enter', async () => {
  const withNewRow = [...aligned.slice(0, 2), row('', ''), ...aligned.slice(2)]
  const cases: [
    line: number,
    edge: 'Home' | 'End',
    keys: string,
    table: string[],
    caret: number[],
  ][] = [
    [0, 'Home', 'Tab', aligned, [0, 9]],
    [0, 'End', 'Tab', aligned, [2, 3]],
    [0, 'Home', 'Shift+Tab', aligned, [0, 3]],
    [1, 'End', 'Tab', aligned, [2, 3]],
    [1, 'Home', 'Shift+Tab', aligned, [0, 9]],
    [2, 'End', 'Tab', [...aligned, row('', '')], [3, 2]],
    [0, 'End', 'Enter', withNewRow, [2, 2]],
    // A second Enter leaves the table, with one blank line below it.
    [2, 'End', 'Enter Enter', [...aligned, ''], [4, 0]],
  ]
  const page = await openGroup('markdown')
  for (const [line, edge, keys, table, place] of cases) {
    await write(page, TABLE)
    await goTo(page, line, edge)
    await press(page, ...keys.split(' '))
    const name = `${keys} at the ${edge} of line ${line}`
    expect((await textOf(page))!.split('\n'), name).toEqual([...table, '', 'end'])
    expect(await caret(page), name).toEqual(place)
  }
})

test('lines up a table that was changed when the caret leaves it', async () => {
  const page = await openText(TABLE)
  await goTo(page, 0, 'Home')
  await press(page, 'ArrowDown', 'ArrowDown', 'ArrowDown')
  // The caret went through the table without changing it, so its uneven columns stay as they were
  // written.
  expect(await textOf(page)).toBe(TABLE)
  await press(page, 'ArrowUp', 'End')
  // This adds a third cell to a row whose header has two. Lining up pads the first two columns and
  // keeps the extra cell as typed.
  await page.keyboard.type(' e |')
  await press(page, 'ArrowDown')
  expect(await textOf(page)).toBe(
    [...aligned.slice(0, 2), `${aligned[2]} e |`, '', 'end'].join('\n'),
  )
  // Lining up is merged into the history step of the typing, so a single undo takes back both.
  await press(page, 'Control+z')
  expect(await textOf(page)).toBe(TABLE)
})

test('makes a table at the caret', async () => {
  const table = [row('', '', ''), row('---', '---', '---'), row('', '', '')].join('\n')
  const page = await openText('')
  await surface(page).focus()
  await press(page, 'Control+Alt+t')
  // The only line is blank, so the table takes its place and no blank lines are added around it.
  expect(await textOf(page)).toBe(table)
  expect(await caret(page)).toEqual([0, 2])

  await write(page, 'one\ntwo')
  await goTo(page, 0, 'End')
  // The press moves the focus to the button, yet the table still goes below the line where the
  // caret was. Both neighbours hold text, so a blank line is put on either side.
  await page.getByRole('button', { name: 'Table' }).click()
  expect(await textOf(page)).toBe(`one\n\n${table}\n\ntwo`)
})

test('takes and gives plain text only', async () => {
  const page = await openText('one\ntwo')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const clipboard = () => page.evaluate(() => navigator.clipboard.readText())
  await goTo(page, 0, 'Home')
  await press(page, 'Shift+ArrowDown', 'Control+c')
  expect(await clipboard()).toBe('one\n')
  // ArrowRight collapses the selection. Copying with nothing selected must leave the clipboard as
  // it was.
  await press(page, 'ArrowRight', 'Control+c')
  expect(await clipboard()).toBe('one\n')

  await page.evaluate(() => {
    const blobs = { 'text/plain': '<b>\r\n\n# x', 'text/html': '<h1>rich</h1>' }
    return navigator.clipboard.write([new ClipboardItem(blobs)])
  })
  await press(page, 'Control+v')
  // The plain text is taken although a rich form was offered, and its CRLF becomes a single line
  // break.
  expect(await textOf(page)).toBe('one\n<b>\n\n# xtwo')
  // One undo removes the whole paste, so that the cut takes the original two lines.
  await press(page, 'Control+z', 'Control+a', 'Control+x')
  expect(await textOf(page)).toBe('')
  expect(await clipboard()).toBe('one\ntwo')
})

test('writes formats as marks', async () => {
  const page = await openText('one two')
  await goTo(page, 0, 'Home')
  await press(
    page,
    'Shift+End',
    'Control+b',
    'Control+u',
    'Space',
    'Control+i',
    'Shift+Enter',
    'Tab',
  )
  // Control+u leaves no trace, as Markdown has no mark for underlining. Shift+Enter gives a plain
  // line break and Tab a tab character.
  expect(await textOf(page)).toBe('**one two** **\n\t')
})

/** Writes with an input method, which has shown each of the texts when it ends with the last one. */
async function inputMethod(page: Page) {
  // Playwright's keyboard cannot compose, so the browser's own debugging protocol is used, which
  // ties these tests to Chromium.
  const input = await page.context().newCDPSession(page)
  return {
    // Each call replaces the text composed so far, and the caret stands at its end.
    compose: (text: string) =>
      input.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      }),
    end: (text: string) => input.send('Input.insertText', { text }),
  }
}

test('leaves a composition alone until it ends', async () => {
  const page = await openText('- one\n\ntwo')
  await goTo(page, 2, 'End')
  const { compose, end } = await inputMethod(page)
  await compose('に')
  await compose('にほ')
  await end('日本')
  await page.keyboard.type('!')
  // None of the composed kana may remain beside the final text, and what is typed afterwards
  // follows it.
  await expect.poll(() => textOf(page)).toBe('- one\n\ntwo日本!')
  await press(page, 'Enter')
  await compose('か')
  await end('火')
  await expect.poll(() => textOf(page)).toBe('- one\n\ntwo日本!\n火')
})

test('shows what others write in the line of a composition when that ends', async () => {
  const page = await openGroup('markdown')
  const ana = page.getByRole('textbox', { name: 'Shopping of Ana' })
  const rui = page.getByRole('textbox', { name: 'Shopping of Rui' })
  await ana.focus()
  await press(page, 'Control+End')
  const { compose, end } = await inputMethod(page)
  await compose('に')
  // The change is made through Rui's editor object and not by typing, because the focus has to
  // stay with Ana while she composes.
  await rui.evaluate((element) => {
    const { __lexicalEditor: editor } = element as HTMLElement & { __lexicalEditor: LexicalEditor }
    // This function runs in the page, where the test's imports do not exist, so text nodes are
    // told by a method they have.
    const texts = [...editor.getEditorState()._nodeMap.values()].filter(
      (node): node is TextNode => 'spliceText' in node,
    )
    editor.update(() => void texts.at(-1)?.spliceText(0, 0, 'Rui: '))
  })
  // The composition goes on after the other's change, which must neither break it off nor get
  // lost.
  await compose('にほ')
  await end('日本')
  await page.keyboard.type('!')
  const written = /^Rui: That is all\.日本!$/m
  await expect.poll(() => ana.innerText()).toMatch(written)
  await expect.poll(() => rui.innerText()).toMatch(written)
})

test('edits the cells of a table in place', async () => {
  const page = await openText(`${TABLE}\n`)
  const cell = (text: string) => surface(page).locator('td:visible, th:visible', { hasText: text })
  const field = page.locator('.md-cell-editor')
  const label = () => field.getAttribute('aria-label')
  // The last three lines are left out: the blank one below the table, "end", and the empty one
  // from the added line break.
  const rows = async () => (await textOf(page))!.split('\n').slice(0, -3)

  await cell('c').click()
  // Rows are counted with the header as the first, so the first body row is row 2.
  expect(await label()).toBe('Table cell, row 2, column 1')
  expect(await states(page)).not.toContain('source')
  const [over, under] = [await field.boundingBox(), await cell('c').boundingBox()]
  expect(over!.x).toBeCloseTo(under!.x, 0)
  expect(over!.y).toBeCloseTo(under!.y, 0)

  // An appended row that stays empty goes again when it is left.
  await press(page, 'Enter')
  expect(await label()).toBe('Table cell, row 3, column 1')
  // Header, delimiter, the old row and the new one make four lines.
  expect(await rows()).toHaveLength(4)
  await press(page, 'ArrowUp', 'ArrowDown')
  expect(await rows()).toHaveLength(3)
  await press(page, 'Tab', 'Tab')
  await page.keyboard.type(' x|y ')
  await press(page, 'Shift+Tab')
  // The spaces around the text are dropped and the pipe is escaped, or it would split the cell.
  // With the backslash the text is four characters long, which widens the first column.
  expect(await rows()).toEqual([
    '| a    | b   |',
    '| ---- | --- |',
    '| c    | d   |',
    '| x\\|y |     |',
  ])
  expect(await field.inputValue()).toBe('d')

  await page.keyboard.type('ropped')
  await press(page, 'Escape')
  expect(await field.isVisible()).toBe(false)
  // Escape drops what was typed and puts the caret behind the cell's text in the source. In "| c
  // | d   |" the d stands at column 9, so the caret is at 10.
  expect(await caret(page)).toEqual([2, 10])
  expect(await textOf(page)).not.toContain('dropped')
})

test('keeps the breaks of a cell', async () => {
  const page = await openText('| a |\n| - |\n| b<br/>c |\n')
  await surface(page).locator('td:visible').click()
  expect(await page.locator('.md-cell-editor').inputValue()).toBe('b\nc')
  await press(page, 'ArrowUp')
  // A cell that was visited but not changed keeps its break exactly as written. Only after an edit
  // is it written as <br>.
  expect(await textOf(page)).toContain('| b<br/>c |')
  await press(page, 'ArrowDown')
  await page.keyboard.type('!')
  // Saving writes the open field into the text first and leaves the field open, so the next
  // character still goes into the same cell.
  await press(page, 'Control+s')
  expect(await textOf(page)).toContain('| b<br>c! |')
  expect(await page.locator('output').textContent()).toBe('Saved 1 times')
  await page.keyboard.type('?')
  await page.getByRole('button', { name: 'Table' }).focus()
  expect(await textOf(page)).toContain('| b<br>c!? |')
})

test('is written in by several people at once', async () => {
  const page = await openGroup('markdown')
  const ana = page.getByRole('textbox', { name: 'Shopping of Ana' })
  const rui = page.getByRole('textbox', { name: 'Shopping of Rui' })
  const caretOfRui = page.locator('.zarvo-markdown-caret', { hasText: 'Rui' })
  await ana.focus()
  await press(page, 'Control+End')
  await page.keyboard.type(' Ana')
  await rui.focus()
  await press(page, 'Control+End', 'Home')
  // At once, as letters that come slowly are undone one by one.
  await page.keyboard.insertText('Rui: ')
  await expect.poll(() => ana.innerText()).toContain('Rui: That is all. Ana')

  // Each undoes what was written here, and the caret goes where it happened.
  await press(page, 'Control+Home', 'Control+z')
  await expect.poll(() => rui.innerText()).toMatch(/^That is all. Ana$/m)
  await press(page, 'Control+y')
  await page.keyboard.type('+')
  await expect.poll(() => ana.innerText()).toContain('Rui: +That is all. Ana')

  // The other's caret stands at the same character of what shows rendered.
  const text = await ana.getByText('Rui: +').and(page.locator('p')).boundingBox()
  const box = await caretOfRui.boundingBox()
  // The caret stands behind the six characters "Rui: +", so it has to be some way right of the
  // line's start but still near it.
  expect(box!.x).toBeGreaterThan(text!.x + 20)
  expect(box!.x).toBeLessThan(text!.x + 60)
  expect(Math.abs(box!.y - text!.y)).toBeLessThan(8)
  await ana.focus()
  expect(await caretOfRui.count()).toBe(0)
})

test('has three modes over one text', async () => {
  const page = await openText('**one**')
  const reading = page.locator('.markdown-reading').first()
  await surface(page).focus()
  await press(page, 'Control+s')
  await page.getByRole('button', { name: 'reading' }).click()
  expect(await reading.innerHTML()).toBe('<p><strong>one</strong></p>\n')
  await reading.focus()
  await press(page, 'Control+s')
  expect(await page.locator('output').textContent()).toBe('Saved 2 times')
  // Once needed, the source editor stays with its state.
  expect(await page.getByLabel('Source').isHidden()).toBe(true)
  // The button is pressed in reading mode, where it must not change the text.
  await page.getByRole('button', { name: 'Table' }).click()
  expect(await textOf(page)).toBe('**one**')
})

test('cannot be written in when it is read-only', async () => {
  const page = await openGroup('markdown')
  const fixed = page.getByRole('textbox', { name: 'Fixed plan' })
  const before = await fixed.innerText()
  // Neither a press on a cell nor a double one on a paragraph may open a field or show source
  // here.
  await fixed.locator('td:visible').first().click()
  await page.keyboard.type('x')
  await fixed.locator('p:visible').first().dblclick()
  await page.keyboard.type('x')
  expect(await fixed.innerText()).toBe(before)
  expect(await page.locator('.md-cell-editor').count()).toBe(0)
  expect(await fixed.locator('[data-state=source]').count()).toBe(0)
})

test('keeps nobody out of an open block', async () => {
  const page = await openGroup('markdown')
  await surface(page).focus()
  expect(await accessibilityFindings(page)).toEqual([])
})

test('draws a long text only around the view and the caret, and edits all of it', async () => {
  const lines = Array.from({ length: 1500 }, (_, index) => (index % 2 ? '' : `line ${index}`))
  const page = await openText(lines.join('\n'))
  const drawn = async () =>
    (await states(page)).split(' ').filter((state) => state !== 'far').length
  expect(await drawn()).toBeLessThan(500)

  await surface(page).focus()
  await press(page, 'Control+End', '!')
  // The view goes back to the top while the caret stays in the last line, so the two are far
  // apart.
  await surface(page).evaluate((root) => (root.parentElement!.scrollTop = 0))
  await surface(page).getByText('line 2', { exact: true }).and(page.locator('p')).click()
  await press(page, 'End', '?')
  lines[2] += '?'
  lines[1499] += '!'
  expect(await textOf(page)).toBe(lines.join('\n'))
  expect(await drawn()).toBeLessThan(500)

  // Nor does anything hang when the text with the caret is hidden.
  await page.getByRole('button', { name: 'source' }).click()
  await page.getByRole('textbox', { name: 'Source' }).click()
  await page.getByRole('button', { name: 'live' }).click()
  await surface(page).focus()

  // Undo and a selection of everything end far from what is drawn.
  await press(page, 'Control+a', 'x')
  expect(await textOf(page)).toBe('x')
  await press(page, 'Control+z')
  // The text is compared in full, so lines that are not drawn must have come back as well.
  expect(await textOf(page)).toBe(lines.join('\n'))
})
