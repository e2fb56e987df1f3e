/*
 * Runs the file channel on real files in a temporary folder, which is made anew for each test and
 * also serves as the home folder. The first three tests put each question to a newly opened
 * channel, so what one question leaves for the next is on the disk and not in memory. The last two
 * go through the channel methods for other devices, where one table of methods has to serve a
 * whole transfer, since it holds the staged parts. One of them has a real channel behind it, the
 * other an invented search result.
 */
import { execFileSync } from 'node:child_process'
import { linkSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type {
  FileChannelCalls,
  RemoteFileSnapshot,
  StagedPart,
} from '@zarvo/contracts/daemon/content/file-channel'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import type { GitProgram } from '../git/index.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { fileMethods } from './channel.ts'
import { type FileMethod, type FileQuestion, openFileChannel } from './index.ts'

const git: GitProgram = { command: ['/usr/bin/git'], path: process.env.PATH ?? '' }
let folder: string
let context: TestContext

beforeEach(() => {
  folder = temporaryFolder()
  // Being the home folder as well, it is where a path that starts with a tilde leads.
  context = testContext({ home: folder })
})
afterEach(() => {
  context.remove()
})

const at = (path: string) => join(folder, path)

/**
 * The temporary folder comes first in the params, so a test can name another one. Git goes along
 * with each question, though only a search uses it.
 */
function ask<Method extends FileMethod>(method: Method, params: object) {
  const question = { method, params: { folder, ...params }, git }
  return openFileChannel(context.system).answer(question) as Promise<
    FileChannelCalls[Method]['answer']
  >
}

test('a folder lists its own files and folders, and nothing beyond', async () => {
  mkdirSync(at('.git'))
  mkdirSync(at('src/deep'), { recursive: true })
  writeFileSync(at('notes.md'), 'hello\n')
  symlinkSync('/etc', at('etc'))
  symlinkSync('/etc/passwd', at('passwd'))
  // Folders come before files, whatever their names. The .git folder and both links are left out.
  const entries = [
    { kind: 'directory', name: 'src', path: 'src' },
    { kind: 'file', name: 'notes.md', path: 'notes.md' },
  ]
  expect(await ask('files.list', { path: '' })).toEqual({ entries })
  // Paths are relative to the folder that was named: deep, not src/deep.
  expect(await ask('files.list', { folder: '~/src', path: '' })).toEqual({
    entries: [{ kind: 'directory', name: 'deep', path: 'deep' }],
  })
  // A link is refused both as the goal and on the way to it, and .GIT in capitals counts as .git.
  const refused = [
    ['files.list', 'etc', 'outside'],
    ['files.list', '../', 'outside'],
    ['files.list', '.GIT', 'outside'],
    ['files.list', 'notes.md', 'not-a-folder'],
    ['files.list', 'gone', 'not-found'],
    ['files.read', 'passwd', 'outside'],
    ['files.read', 'etc/passwd', 'outside'],
    ['files.read', '/etc/passwd', 'outside'],
    ['files.read', 'src', 'not-a-file'],
  ] as const
  for (const [method, path, code] of refused) {
    await expect(ask(method, { path }), `${method} ${path}`).rejects.toMatchObject({ code })
  }
  // A missing folder to start from is unavailable, while a missing path inside a good one is
  // not-found.
  const away = ask('files.list', { folder: '/nowhere', path: '' })
  await expect(away).rejects.toMatchObject({ code: 'unavailable' })

  // With deep these are 2501 entries. At about 48 bytes each, 2000 of them stay near 96,000 bytes,
  // so the count ends the listing and not its size.
  for (let count = 0; count < 2500; count += 1) writeFileSync(at(`src/${count}`), '')
  const many = await ask('files.list', { path: 'src' })
  expect([many.entries.length, many.truncated]).toEqual([2000, true])
})

test('a text is saved only over what was read', async () => {
  writeFileSync(at('a.txt'), 'one\n')
  writeFileSync(at('linked.txt'), 'a longer text\n')
  // A second name for the same file shows whether a save keeps the file itself or puts a new one
  // in its place.
  linkSync(at('linked.txt'), at('other name'))
  const { file } = await ask('files.read', { path: 'a.txt' })
  expect(file).toMatchObject({ kind: 'text', text: 'one\n' })
  const { revision } = file as { revision: string }
  const save = (source: string) => ask('files.save', { path: 'a.txt', revision, source })
  // The revision stays that of the first text in all the saves below.
  const saved = await save('two\n')
  // Its answer may have been lost.
  expect(await save('two\n')).toEqual(saved)
  // The file now holds the second text, so the old revision no longer fits, and the new source
  // differs from what is there.
  await expect(save('three\n')).rejects.toMatchObject({ code: 'changed' })
  // One byte above the limit. It is refused before the file is opened, so the text on the disk
  // stays.
  const large = save('x'.repeat(1024 * 1024 + 1))
  await expect(large).rejects.toMatchObject({ code: 'too-large' })
  expect(readFileSync(at('a.txt'), 'utf8')).toBe('two\n')

  // The new text is shorter than the old, 6 bytes over 14, so a tail left behind would show.
  const linked = (await ask('files.read', { path: 'linked.txt' })).file as { revision: string }
  await ask('files.save', { path: 'linked.txt', revision: linked.revision, source: 'short\n' })
  expect(readFileSync(at('other name'), 'utf8')).toBe('short\n')

  // The name alone makes this an image; its three bytes are no real picture.
  writeFileSync(at('picture.png'), 'PNG')
  writeFileSync(at('program'), 'a\0b')
  writeFileSync(at('large.txt'), 'x'.repeat(1024 * 1024 + 1))
  const kinds = ['picture.png', 'program', 'large.txt'].map(
    async (path) => (await ask('files.read', { path })).file,
  )
  expect(await Promise.all(kinds)).toEqual([
    { kind: 'image', mediaType: 'image/png', base64: 'UE5H' },
    { kind: 'unreadable', size: 3, reason: 'not-text' },
    { kind: 'unreadable', size: 1024 * 1024 + 1, reason: 'too-large' },
  ])
})

test('a search gets the paths below a folder, near ones first, without what is ignored', async () => {
  for (const path of ['src/deep', 'node_modules/some', '.cache', 'built']) {
    mkdirSync(at(path), { recursive: true })
    writeFileSync(at(`${path}/file`), '')
  }
  writeFileSync(at('top'), '')
  // A slash at the end marks folders, so one string shows both path and kind.
  const found = async (more = {}) =>
    (await ask('files.find', more)).entries.map(({ path, kind }) =>
      kind === 'directory' ? `${path}/` : path,
    )
  // There is no repository yet, so the folders are walked. Order and further entries are left open
  // here.
  expect(await found()).toEqual(
    expect.arrayContaining(['built/', 'src/', 'top', 'built/file', 'src/deep/', 'src/deep/file']),
  )
  // The walk names node_modules itself but does not go into it.
  expect(await found()).not.toContain('node_modules/some/')

  execFileSync('git', ['init', '--quiet'], { cwd: folder })
  writeFileSync(at('.gitignore'), 'node_modules\nbuilt\n')
  // Sorted by depth, with folders before files at each depth. Git decides now, so .cache is
  // searched although its name hides it, while built and node_modules are gone.
  expect((await found()).join(' ')).toBe(
    '.cache/ src/ .gitignore top src/deep/ .cache/file src/deep/file',
  )
  // Git names src/deep/file from the top of the repository, and the first four letters are cut
  // off.
  expect(await found({ folder: at('src') })).toEqual(['deep/', 'deep/file'])
  // The person looks into what the repository ignores.
  expect(await found({ folder: at('built') })).toEqual(['file'])
})

test('over a channel, what fits no frame comes and goes in parts', async () => {
  // Each line has 15 units and 19 bytes, in all 380,000 bytes: too much for one part, yet below
  // the limit for a text.
  const text = 'Zwölf Bäume 🌳\n'.repeat(20_000)
  writeFileSync(at('a.txt'), text)
  const channel = openFileChannel(context.system)
  const methods = fileMethods((request) => channel.answer(request as FileQuestion))
  const phone = { key: 'phone', label: '' }
  // Uploads act at once and may throw; inside an async function that becomes a rejection like the
  // others.
  async function call(name: string, params: object, device = phone) {
    const method = methods[`files.${name}`]
    if (!method || 'subscribe' in method) throw new Error(`There is no ${name} to ask for.`)
    const answer =
      'act' in method ? method.act(params, device) : await method.answer(params, device)
    return answer as Record<string, unknown>
  }

  const { transfer, size } = await call('read', { folder, path: 'a.txt' })
  expect(size).toBeGreaterThan(196_608)
  const stranger = { key: 'tablet', label: '' }
  // A transfer belongs to the key of the device that asked, and others are told that it does not
  // exist.
  await expect(call('chunk', { transfer, offset: 0 }, stranger)).rejects.toMatchObject({
    code: 'not-found',
  })
  let read = ''
  // The offset of the next part comes from the answer, and null ends the loop.
  for (let offset: unknown = 0; offset !== null;) {
    const part = await call('chunk', { transfer, offset })
    read += String(part.chunk)
    offset = part.next
  }
  const { file } = JSON.parse(read) as { file: { text: string; revision: string } }
  expect(file.text).toBe(text)

  const changed = text.replaceAll('Zwölf', 'Elf')
  const target = { folder, path: 'a.txt', revision: file.revision, upload: 'one' }
  // Nothing was uploaded under this name yet, so the save is refused before it reaches the file.
  await expect(call('save', target)).rejects.toMatchObject({ code: 'invalid' })
  // The 260,000 units make five pieces, the last of 20,000. Each one repeats the full size.
  for (let offset = 0; offset < changed.length; offset += 60_000) {
    const piece = changed.slice(offset, offset + 60_000)
    await call('upload', { upload: 'one', offset, size: changed.length, text: piece })
  }
  await call('save', target)
  expect(readFileSync(at('a.txt'), 'utf8')).toBe(changed)
})

test('another device gets as much of a search as fits', async () => {
  const device = { key: 'phone', label: '' }
  async function foundBy(path: string) {
    // Short paths take about 17 bytes each, so 20,000 of them need some 340,000 and only the count
    // cuts. With 300 letters in front, the byte limit cuts first.
    const entries = Array.from({ length: 50_000 }, (_, index) => ({ path: `${path}${index}` }))
    const methods = fileMethods(async () => ({ directory: folder, entries, truncated: false }))
    const { 'files.find': find, 'files.chunk': chunk } = methods
    if (!find || !chunk || !('answer' in find && 'answer' in chunk)) throw new Error('Not offered.')
    const { transfer } = (await find.answer({ folder }, device)) as { transfer: string }
    let text = ''
    for (let offset: number | null = 0; offset !== null;) {
      const part = (await chunk.answer({ transfer, offset }, device)) as StagedPart
      text += part.chunk
      offset = part.next
    }
    return JSON.parse(text) as RemoteFileSnapshot
  }
  const near = await foundBy('')
  expect([near.entries.length, near.truncated]).toEqual([20_000, true])
  expect((await foundBy('deep/'.repeat(60))).truncated).toBe(true)
})
