/*
 * Runs an opened folder against real files and judges it by its answers, the news it tells and
 * what lies on disk afterwards. Before each test a new root, context and news list are made and
 * the folder is opened on them; afterwards it is closed before its context is removed. Saves
 * mostly start from a draft, which holds the text and revision read at that moment, so a test can
 * change the disk in between and bring about a merge or a conflict. Texts that could not be saved
 * are then followed through the state and recovery methods. The file system has to tell upper from
 * lower case.
 */
import { execFileSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import {
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { basename, join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { testContext, type TestContext } from '../test/context.ts'
import { type FolderAnswer, type FolderAnswers, type FolderNews, openFolder } from './index.ts'

let root: string
let context: TestContext
let news: FolderNews[]
let folder: ReturnType<typeof openFolder>

beforeEach(() => {
  root = temporaryFolder()
  context = testContext()
  news = []
  open()
})
afterEach(async () => {
  await folder.close()
  context.remove()
})

/**
 * Also called in the middle of a test, after a close, to show what outlives the folder: root and
 * context stay the same.
 */
function open() {
  folder = openFolder(context.system, root, (told) => news.push(told))
}

const at = (path: string) => join(root, path)
const textOf = (path: string) => readFileSync(at(path), 'utf8')

/**
 * The typist tells one window from another. Tests that don’t name one all speak as the same
 * window.
 */
function ask<Method extends keyof FolderAnswers>(method: Method, argument?: unknown, typist = 'a') {
  return folder.answer({ method, argument, asker: { typist } }) as Promise<FolderAnswer<Method>>
}

/** Types into a file as a window does, from the text that lies on disk now. */
async function draft(path: string) {
  // Revision and base are read once, while each call of the returned function makes a new
  // operationId. Two calls are therefore two separate saves that both start from the same old
  // text.
  const { file, revision, source: baseSource } = await ask('readProjectFile', at(path))
  return (source: string) => ({ file, revision, source, baseSource, operationId: randomUUID() })
}

test('lists folders first, then by name as people read them', async () => {
  // Two names are missing from the expected list: .git and the file that begins with .zarvo-. Case
  // doesn’t part the others, and digits count as numbers, so z2 stands before Z10.
  for (const name of ['b', 'A10', '.git', 'é']) mkdirSync(at(name))
  for (const name of ['z2', 'Z10', 'readme', 'README', '.zarvo-0123456789abcdef']) {
    writeFileSync(at(name), '')
  }
  // The link leads to a folder but is listed as a link among the files, without being followed.
  symlinkSync('/etc', at('etc'))
  const entries = await ask('listDirectory', root)
  expect(entries.map(({ name }) => name)).toEqual([
    'A10',
    'b',
    'é',
    'etc',
    'README',
    'readme',
    'z2',
    'Z10',
  ])
  expect(entries.find(({ name }) => name === 'etc')).toEqual({
    file: at('etc'),
    name: 'etc',
    kind: 'symlink',
  })
})

test('a change of another program and a typed one both stay', async () => {
  writeFileSync(at('a.txt'), '\ufeffone\r\ntwo\r\nthree\r\n')
  const type = await draft('a.txt')
  // The disk changes the first line and the typist the third, with an untouched line between them,
  // so both changes fit into one text. The byte order mark and the CRLF line ends have to come
  // through as well.
  writeFileSync(at('a.txt'), '\ufeffONE\r\ntwo\r\nthree\r\n')
  const { file } = await ask('saveProjectFile', type('\ufeffone\r\ntwo\r\nthree!\r\n'))
  expect(file.source).toBe('\ufeffONE\r\ntwo\r\nthree!\r\n')
  expect(textOf('a.txt')).toBe(file.source)
  // What the save answers equals a fresh read, revision included, so a window can go on typing
  // from it.
  expect(await ask('readProjectFile', at('a.txt'))).toEqual(file)
})

test('two texts for the same line are kept until the person chooses', async () => {
  writeFileSync(at('a.txt'), 'one\ntwo\n')
  const type = await draft('a.txt')
  writeFileSync(at('a.txt'), 'disk\ntwo\n')
  // Both sides changed the first line, “one” to “disk” and “one” to “mine”, so no merge can keep
  // both. The save is refused, but its text is kept.
  await expect(ask('saveProjectFile', type('mine\ntwo\n'))).rejects.toThrow('retained in journal')
  // What is typed on takes the place of the first text.
  await expect(ask('saveProjectFile', type('mine!\ntwo\n'))).rejects.toThrow('retained in journal')

  // Closing and opening again shows that the waiting text doesn’t live in memory alone.
  await folder.close()
  open()
  const { sourceRecovery } = await ask('state')
  // Two saves were refused, yet one entry waits: toMatchObject also compares the length of an
  // array.
  expect(sourceRecovery).toMatchObject([{ state: 'conflict', files: [at('a.txt')] }])
  const id = sourceRecovery[0]?.id
  const first = await ask('sourceRecovery', id)
  // The baseline is still the text from before either change, and the accepted text is the later
  // of the two typed ones.
  expect([first.baseline, first.accepted, first.disk].map((texts) => texts[at('a.txt')])).toEqual([
    'one\ntwo\n',
    'mine!\ntwo\n',
    'disk\ntwo\n',
  ])

  // The texts go along with their file.
  const rename = { action: 'rename', project: root, file: at('a.txt'), name: 'b.txt' }
  await ask('mutateProjectFile', rename)
  expect((await ask('state')).sourceRecovery).toMatchObject([{ files: [at('b.txt')] }])
  // The old name comes back because the steps below read and write a.txt.
  await ask('mutateProjectFile', { ...rename, file: at('b.txt'), name: 'a.txt' })

  // The disk changes after the person has seen the three texts. Their conflictId no longer fits,
  // and a choice made on it is refused, since it would overwrite a text they never saw.
  writeFileSync(at('a.txt'), 'disk again\ntwo\n')
  const choose = (conflictId: unknown, choice: string) => ({
    operationId: randomUUID(),
    id,
    conflictId,
    choice,
  })
  await expect(ask('resolveSourceRecovery', choose(first.conflictId, 'accepted'))).rejects.toThrow(
    'Source conflict changed',
  )
  const second = await ask('sourceRecovery', id)
  const chosen = choose(second.conflictId, 'accepted')
  await ask('resolveSourceRecovery', chosen)
  // The same operationId a second time stands for an answer that got lost; it has to succeed
  // without an error.
  await ask('resolveSourceRecovery', chosen)
  expect(textOf('a.txt')).toBe('mine!\ntwo\n')
  expect(news.at(-1)).toEqual({ files: [], sourceRecovery: [] })
  const history = { file: at('a.txt'), operationId: randomUUID() }
  // The text on disk that lost against the choice is found in the history, so choosing destroys
  // nothing.
  expect(await ask('projectFileHistory', history)).toMatchObject({
    versions: [{ source: 'disk again\ntwo\n' }],
  })
})

test('a save that failed is done later, by the person or by what they type next', async () => {
  mkdirSync(at('away'))
  writeFileSync(at('away/a.txt'), 'one\n')
  writeFileSync(at('away/b.txt'), 'one\n')
  const [a, b] = [await draft('away/a.txt'), await draft('away/b.txt')]
  // A plain file now stands where the folder was, so neither path can be written. Nothing
  // contradicts the typed texts, which is why they wait as pending and not as a conflict.
  rmSync(at('away'), { recursive: true })
  writeFileSync(at('away'), 'in the way')
  await expect(ask('saveProjectFile', a('one\ntwo\n'))).rejects.toThrow('retained in journal')
  await expect(ask('saveProjectFile', b('one\ntwo\n'))).rejects.toThrow('retained in journal')
  const [pending] = (await ask('state')).sourceRecovery
  expect(pending).toMatchObject({ state: 'pending', files: [at('away/a.txt')] })

  rmSync(at('away'))
  mkdirSync(at('away'))
  writeFileSync(at('away/a.txt'), 'one\n')
  writeFileSync(at('away/b.txt'), 'one\n')
  // The first text is written by the retry. The second needs none: the next save of its file
  // carries the whole newer text and takes the place of the one that waited.
  await ask('retrySourceRecovery', pending?.id)
  await ask('saveProjectFile', b('one\ntwo\nthree\n'))
  expect([textOf('away/a.txt'), textOf('away/b.txt')]).toEqual(['one\ntwo\n', 'one\ntwo\nthree\n'])
  expect((await ask('state')).sourceRecovery).toEqual([])
})

test('a window that was loaded anew goes on with a text that waits already', async () => {
  writeFileSync(at('a.txt'), 'one\n')
  const type = await draft('a.txt')
  writeFileSync(at('a.txt'), 'disk\n')
  const mine = type('mine\n')
  await expect(ask('saveProjectFile', mine, 'before')).rejects.toThrow('retained in journal')
  // The new window first repeats the old save, with the same operationId, and then types on. Both
  // have to continue the entry of the window before: a second entry would leave two texts waiting
  // for one file.
  for (const save of [mine, type('mine too\n')]) {
    await expect(ask('saveProjectFile', save, 'after')).rejects.toThrow('retained in journal')
  }
  const [waiting, ...others] = (await ask('state')).sourceRecovery
  expect(others).toEqual([])
  expect((await ask('sourceRecovery', waiting?.id)).accepted).toEqual({
    [at('a.txt')]: 'mine too\n',
  })
})

test('a text whose folder was removed waits for the person, who keeps it or lets it go', async () => {
  mkdirSync(at('inner/most'), { recursive: true })
  for (const name of ['a.txt', 'b.txt']) writeFileSync(at(`inner/most/${name}`), 'one\n')
  const types = [await draft('inner/most/a.txt'), await draft('inner/most/b.txt')]
  rmSync(at('inner'), { recursive: true })
  for (const type of types) {
    await expect(ask('saveProjectFile', type('two\n'))).rejects.toThrow('retained in journal')
  }
  const { sourceRecovery } = await ask('state')
  // The index pairs the choices with the files in the order they were saved: a.txt is accepted,
  // b.txt is given up for the disk, where it no longer exists.
  for (const [index, choice] of ['accepted', 'disk'].entries()) {
    const { id, conflictId, ...review } = await ask('sourceRecovery', sourceRecovery[index]?.id)
    // A folder that is gone counts as a file that is absent, not as a disk that couldn’t be read.
    expect(review).not.toHaveProperty('diskErrors')
    await ask('resolveSourceRecovery', { operationId: randomUUID(), id, conflictId, choice })
  }
  // Accepting made both missing folders again for a.txt, and giving up b.txt created nothing.
  expect(readdirSync(at('inner/most'))).toEqual(['a.txt'])
  expect(textOf('inner/most/a.txt')).toBe('two\n')
  expect((await ask('state')).sourceRecovery).toEqual([])
})

test('a save whose answer was lost is answered again and not done again', async () => {
  writeFileSync(at('a.txt'), 'one\n')
  const save = (await draft('a.txt'))('one\ntwo\n')
  const first = await ask('saveProjectFile', save)
  writeFileSync(at('a.txt'), 'one\ntwo\nthree\n')
  // Each look takes the news out of the list, so the second call can’t be satisfied by what the
  // first has seen.
  const told = () => expect.poll(() => news.splice(0)).toEqual([{ files: [at('a.txt')] }])
  await told()
  // The repeated save has the same operationId and gets the first answer, though the disk has
  // moved on. Written again, it would have removed the line “three”.
  expect(await ask('saveProjectFile', save)).toEqual(first)
  expect(textOf('a.txt')).toBe('one\ntwo\nthree\n')
  // The window has to look again.
  await told()
  // An operationId belongs to one text; with another source it is refused rather than answered as
  // done.
  await expect(ask('saveProjectFile', { ...save, source: 'other' })).rejects.toThrow('another text')
})

test('a file keeps its rights and its other names', async () => {
  writeFileSync(at('script'), 'one\n', { mode: 0o750 })
  writeFileSync(at('linked'), 'a longer text\n')
  // Two names for one file. Were the save to put a new file in its place, “other” would keep the
  // old text.
  linkSync(at('linked'), at('other'))
  await ask('saveProjectFile', (await draft('script'))('two\n'))
  // The new text is shorter than the old, so a rest of the old one would show if the file weren’t
  // cut.
  await ask('saveProjectFile', (await draft('linked'))('short\n'))
  expect(statSync(at('script')).mode & 0o777).toBe(0o750)
  expect(textOf('other')).toBe('short\n')
  // No helper file of a save stays behind in the folder.
  expect(readdirSync(root).toSorted()).toEqual(['linked', 'other', 'script'])
})

test('nothing leads out of the folder or into what belongs to Git', async () => {
  const outside = temporaryFolder()
  writeFileSync(join(outside, 'secret'), 'secret')
  mkdirSync(at('.git'))
  writeFileSync(at('.git/config'), '')
  symlinkSync(outside, at('folder'))
  symlinkSync(join(outside, 'secret'), at('file'))
  // Each path tries another way out: an absolute path, “..”, a linked folder, a link itself, Git’s
  // folder in two spellings, a neighbour whose name merely begins like the root, and a path that
  // isn’t absolute.
  const files = [
    join(outside, 'secret'),
    `${root}/../${outside.split('/').at(-1)}/secret`,
    at('folder/secret'),
    at('file'),
    at('.git/config'),
    at('.GIT/config'),
    `${root}-other`,
    'secret',
  ]
  for (const file of files) {
    await expect(ask('readProjectFile', file), file).rejects.toThrow('leaves its folder')
    const save = { file, revision: 'r', source: 'x', baseSource: '', operationId: randomUUID() }
    await expect(ask('saveProjectFile', save), file).rejects.toThrow('leaves its folder')
    const remove = { action: 'delete', project: root, file }
    // The link is left out here because deleting it is allowed: that removes the link and not its
    // target, as the linked folder shows below.
    if (file !== at('file')) await expect(ask('mutateProjectFile', remove)).rejects.toThrow()
  }
  await expect(ask('listDirectory', at('folder'))).rejects.toThrow('leaves its folder')
  // A link itself goes, and not what it names.
  await ask('mutateProjectFile', { action: 'delete', project: root, file: at('folder') })
  expect(readFileSync(join(outside, 'secret'), 'utf8')).toBe('secret')
})

test('an entry moves to another folder with all that is in it, but never into itself', async () => {
  mkdirSync(at('from/inner'), { recursive: true })
  mkdirSync(at('to'))
  writeFileSync(at('from/inner/a.txt'), 'one')
  // Without a name the entry keeps its own, so the call only moves it.
  const move = (file: string, directory: string, name = basename(file)) =>
    ask('mutateProjectFile', {
      action: 'rename',
      project: root,
      file: at(file),
      name,
      directory: at(directory),
    })
  expect(await move('from/inner', 'to')).toMatchObject({ file: at('to/inner'), kind: 'directory' })
  // Moves and renames in one step.
  await move('to/inner/a.txt', 'from', 'b.txt')
  expect(readFileSync(at('from/b.txt'), 'utf8')).toBe('one')

  writeFileSync(at('to/b.txt'), 'two')
  await expect(move('from/b.txt', 'to')).rejects.toThrow('There already is a')
  await expect(move('to', 'to/inner')).rejects.toThrow()
  await expect(move('to', '../elsewhere')).rejects.toThrow()
  // The refused moves left everything as it was: b.txt still has its own text, and inner is empty
  // since a.txt was moved out of it.
  expect([readFileSync(at('to/b.txt'), 'utf8'), readdirSync(at('to/inner'))]).toEqual(['two', []])
})

test('changes in the tree replace nothing that is there', async () => {
  const change = (mutation: object) => ask('mutateProjectFile', { project: root, ...mutation })
  const make = (name: string, kind: string) =>
    change({ action: 'create', directory: root, name, kind })
  // Blanks around a name are dropped, and the answer tells the name that was really used.
  expect(await make(' notes ', 'directory')).toEqual({
    file: at('notes'),
    name: 'notes',
    kind: 'directory',
  })
  await make('empty', 'directory')
  await make('a.txt', 'file')
  const data = Buffer.from('uploaded').toString('base64')
  await change({ action: 'upload', directory: at('notes'), name: 'b.txt', data })
  // A second name for the same file, differing in case alone. A POSIX rename between two such
  // names reports success and does nothing, so comparing the files isn’t enough to tell whether
  // the name is taken.
  linkSync(at('a.txt'), at('A.TXT'))

  // These are functions so that each attempt starts only when the one before it has been refused.
  const taken = [
    () => make('a.txt', 'file'),
    () => make('a.txt', 'directory'),
    () => change({ action: 'upload', directory: at('notes'), name: 'b.txt', data }),
    () => change({ action: 'rename', file: at('a.txt'), name: 'notes' }),
    () => change({ action: 'rename', file: at('notes'), name: 'empty' }),
    () => change({ action: 'rename', file: at('a.txt'), name: 'A.TXT' }),
  ]
  for (const attempt of taken) await expect(attempt()).rejects.toThrow('There already is a')
  // The last name has 128 characters but 256 bytes in UTF-8, one more than the 255 that common
  // file systems take.
  for (const name of ['..', '.git', 'a/b', 'a\\b', 'a\nb', 'é'.repeat(128)]) {
    await expect(make(name, 'file'), name).rejects.toThrow('can’t be the name')
  }

  // Here only the case changes and no other entry has the new name, so it is allowed, unlike a.txt
  // to A.TXT above.
  await change({ action: 'rename', file: at('notes'), name: 'Notes' })
  expect(textOf('Notes/b.txt')).toBe('uploaded')
  await change({ action: 'delete', file: at('Notes') })
  expect(readdirSync(root).toSorted()).toEqual(['A.TXT', 'a.txt', 'empty'])
  await expect(change({ action: 'delete', file: root })).rejects.toThrow()
})

test('what only looks like a file holds nothing up', async () => {
  execFileSync('mkfifo', [at('pipe')])
  // These bytes are not valid UTF-8, so no string can name the folder; its path has to be built as
  // a Buffer.
  const odd = Buffer.concat([Buffer.from(`${root}/`), Buffer.from([0xff, 0xfe])])
  mkdirSync(odd)
  writeFileSync(Buffer.concat([odd, Buffer.from('/file')]), '')
  // Neither the pipe nor the folder with the unreadable name is listed.
  expect(await ask('listDirectory', root)).toEqual([])
  // Opening a pipe that nobody writes to blocks. Node’s file calls share a few threads, four by
  // default, and eight reads that each left one waiting would bring them all to a stop.
  for (let time = 0; time < 8; time += 1) {
    await expect(ask('readProjectFile', at('pipe'))).rejects.toThrow('isn’t a file')
  }
  mkdirSync(at('inner'))
  // Deleting a folder has to remove entries whose names can’t be strings, together with what is in
  // them.
  renameSync(odd, Buffer.concat([Buffer.from(`${root}/inner/`), Buffer.from([0xff])]))
  await ask('mutateProjectFile', { action: 'delete', project: root, file: at('inner') })
  expect(readdirSync(root)).toEqual(['pipe'])
})

test('what changes in the folders that were seen is told, and nothing else', async () => {
  mkdirSync(at('seen/inner'), { recursive: true })
  mkdirSync(at('unseen'))
  writeFileSync(at('seen/inner/a.txt'), 'one\n')
  const type = await draft('seen/inner/a.txt')
  // Reading the draft and listing the root are what make folders seen. “unseen” shows up as an
  // entry of the root, but nobody looked into it.
  await ask('listDirectory', root)
  /** Makes a change and waits for its news. On a busy machine some from before may come first. */
  const hears = async (change: () => unknown, told: unknown) => {
    // Emptied before the change, so that news of an earlier step can’t pass for the answer.
    news.length = 0
    await change()
    await expect.poll(() => news).toContainEqual(told)
  }
  const file = at('seen/inner/a.txt')
  await hears(() => ask('saveProjectFile', type('two\n')), { files: [file] })
  await hears(
    () => {
      // The unseen file is written first: once the news of c.txt has come, a missing b.txt is more
      // than mere lateness.
      writeFileSync(at('unseen/b.txt'), '')
      writeFileSync(at('c.txt'), '')
    },
    { files: [at('c.txt')], tree: true },
  )
  expect(news.flatMap(({ files }) => files)).not.toContain(at('unseen/b.txt'))
  // A folder that takes the place of another is heard of as well.
  await hears(
    () => {
      renameSync(at('seen'), at('away'))
      mkdirSync(at('seen/inner'), { recursive: true })
    },
    expect.objectContaining({ files: expect.arrayContaining([at('seen')]) }),
  )
  // The path is the same, but the folder is a new one; watching only the old one, now called
  // “away”, would miss this.
  await hears(() => writeFileSync(file, 'three\n'), expect.objectContaining({ files: [file] }))

  await hears(
    () => {
      // So many changes are no longer named one by one: files is null. They also come gathered, in
      // fewer than five pieces of news instead of thousands.
      for (let count = 0; count < 6000; count += 1) writeFileSync(at(`${count}`), '')
    },
    { files: null, tree: true },
  )
  expect(news.length).toBeLessThan(5)
  const gone = expect.objectContaining({ error: expect.stringMatching('there') })
  await hears(() => rmSync(root, { recursive: true }), gone)
  // One that was made anew in its place is as good as the first.
  mkdirSync(root)
  // Listing the new folder comes before the change, since it has to be seen again for its changes
  // to be told.
  await ask('listDirectory', root)
  await hears(() => writeFileSync(at('c.txt'), ''), { files: [at('c.txt')], tree: true })
})
