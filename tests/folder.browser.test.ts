/** A folder of this computer in the window: what is typed into its files reaches the disk. */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { openFolder, signUp } from './person.ts'
import { temporaryFolder } from './temporary-folder.ts'

const home = temporaryFolder()
let app: App | undefined
afterAll(async () => {
  await app?.close()
})

it('edits files of a folder beside other programs, and opens it again after a restart', async () => {
  const at = (path: string) => join(home, 'site', path)
  mkdirSync(at('src'), { recursive: true })
  // Begins with a byte order mark and breaks its lines with CRLF. Neither is visible in the
  // editor, and both have to survive every save.
  writeFileSync(at('notes.txt'), '\ufeffone\r\ntwo\r\nthree\r\n')
  writeFileSync(at('src/main.ts'), 'export const price = 1\n')
  // Nothing is committed, so both files count as changes later on, and the list has a second one
  // to move to.
  execFileSync('git', ['init', '-q'], { cwd: join(home, 'site') })

  app = await startApp({ environment: { HOME: home } })
  await signUp(app.page)
  const { page } = app
  const folder = await openFolder(page, 'site')
  await folder.getByRole('treeitem', { name: 'notes.txt' }).click()

  const text = folder.getByRole('textbox')
  await text.click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type('four')
  await expect
    .poll(() => readFileSync(at('notes.txt'), 'utf8'))
    .toBe('\ufeffone\r\ntwo\r\nthree\r\nfour')

  // Another program rewrites the whole file, but differs from the editor in the first line only.
  writeFileSync(at('notes.txt'), '\ufeffONE\r\ntwo\r\nthree\r\nfour')
  // `exact` also makes the search heed capitals. Without it the old `one` would match, and the
  // test would go on before the change had arrived.
  await text.getByText('ONE', { exact: true }).waitFor()

  // Both change the same line: the person says which text stays.
  await page.keyboard.type('mine')
  // Written right after the typing, without waiting for a save. The last line is now `fourmine` in
  // the window and `theirs` on the disk.
  writeFileSync(at('notes.txt'), '\ufeffONE\r\ntwo\r\nthree\r\ntheirs')
  await folder.getByRole('button', { name: 'Review file recovery' }).click()
  await folder.getByRole('button', { name: 'Use accepted version' }).click()
  // The accepted version is the one from the window: `mine` was typed directly behind `four`.
  await expect.poll(() => readFileSync(at('notes.txt'), 'utf8')).toContain('fourmine')
  await folder.getByRole('button', { name: 'Review file recovery' }).waitFor({ state: 'detached' })
  await expect.poll(() => folder.getByRole('status').count()).toBe(0)

  // Git shows what was typed beside what was committed.
  await folder.getByRole('button', { name: 'Changes', exact: true }).click()
  const changes = folder.getByRole('region', { name: 'Checkout changes' })
  await changes.getByText('fourmine').waitFor()
  // The key `j` moves on to the next file, which the pressed button for `main.ts` then confirms.
  await changes.getByRole('region', { name: 'Diff review stream' }).press('j')
  await changes.getByRole('button', { name: /^main.ts/, pressed: true }).waitFor()
  await changes.getByRole('button', { name: 'Open src/main.ts' }).click()
  await folder.getByRole('tab', { name: 'main.ts', selected: true }).waitFor()
  await folder.getByRole('tab', { name: 'notes.txt' }).click()

  // A long text comes and goes whole.
  const lines = 'one more line of a long text\n'.repeat(20_000)
  // 20,000 lines of 29 characters, 580,000 in all.
  writeFileSync(at('long.txt'), lines)
  await folder.getByRole('treeitem', { name: 'long.txt' }).click()
  await folder.getByRole('textbox').click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type('end')
  // Compared to a plain true or false, so that a failure does not print the whole text twice.
  await expect.poll(() => readFileSync(at('long.txt'), 'utf8') === `${lines}end`).toBe(true)
  await folder.getByRole('tab', { name: 'notes.txt' }).click()

  // The window closes with a letter that was typed just now, and so does the folder.
  await text.click()
  await page.keyboard.press('Control+End')
  await page.keyboard.type('?')
  // Follows the keystroke at once, with no wait for the file, so the closing itself has to save
  // the letter.
  await app.restart()
  await expect.poll(() => readFileSync(at('notes.txt'), 'utf8')).toMatch(/fourmine\?$/)
  const again = app.page.getByRole('region', { name: 'Folder site' })
  await again.getByRole('textbox').click()
  await app.page.keyboard.press('Control+End')
  await app.page.keyboard.type('!')
  await again.getByRole('button', { name: 'Close folder' }).click()
  await again.waitFor({ state: 'detached' })
  // Read once, without polling: when the folder has left the window, its last letter must already
  // be on the disk.
  expect(readFileSync(at('notes.txt'), 'utf8')).toBe('\ufeffONE\r\ntwo\r\nthree\r\nfourmine?!')
})
