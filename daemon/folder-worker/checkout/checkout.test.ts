/*
 * Runs the real Git on repositories in a temporary folder and compares what `Checkout` answers
 * with what was done there. The helpers `write`, `git` and `commitAll` play the person, while
 * `changes` asks a new `Checkout` and hands back its list. The tests cover conflicts, the three
 * comparisons, a repository whose settings name programs to start, repositories inside and around
 * the folder, and the limit on files. Steps within a test build on each other, so their order
 * matters.
 */
import { execFileSync } from 'node:child_process'
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import type { CheckoutComparison } from '@zarvo/contracts/daemon/checkouts'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../../tests/temporary-folder.ts'
import { testContext, type TestContext } from '../../test/context.ts'
import type { GitProgram } from '../../git/index.ts'
import { Checkout } from './index.ts'

/**
 * The tests need Git at exactly this path.
 */
const program: GitProgram = { command: ['/usr/bin/git'], path: process.env.PATH ?? '' }
let root: string
let context: TestContext

beforeEach(() => {
  root = temporaryFolder()
  context = testContext()
})
afterEach(() => {
  context.remove()
})

const at = (path: string) => join(root, path)

function write(path: string, text: string) {
  mkdirSync(dirname(at(path)), { recursive: true })
  writeFileSync(at(path), text)
}

/** As the person does in a terminal. */
function git(folder: string, ...words: string[]) {
  // A commit needs a name and an address. They are given here because `HOME` is the test's own,
  // which keeps the settings of whoever runs the tests out.
  const person = ['-c', 'user.name=Ada', '-c', 'user.email=ada@example.com']
  const env = { PATH: process.env.PATH, HOME: context.system.home }
  // Throws when Git exits with a failure, which the merge below relies on.
  execFileSync('git', [...person, ...words], { cwd: at(folder), env, stdio: 'pipe' })
}

function commitAll(folder = '') {
  git(folder, 'add', '--all')
  git(folder, 'commit', '--quiet', '--message', 'All')
}

async function changes(mode: CheckoutComparison = 'all', folder = '') {
  // A new `Checkout` for each call, so nothing that an earlier one may remember can stand in for
  // the present state.
  const answer = await new Checkout(at(folder), context.system).changes(mode, program)
  return answer.changes
}

test('what two branches differ about is told as a conflict, in every comparison', async () => {
  git('', 'init', '--quiet', '--initial-branch=main')
  write('both.txt', 'one\n')
  write('gone.txt', 'one\n')
  commitAll()
  git('', 'switch', '--quiet', '--create', 'side')
  write('both.txt', 'theirs\n')
  rmSync(at('gone.txt'))
  commitAll()
  git('', 'switch', '--quiet', 'main')
  write('both.txt', 'ours\n')
  write('gone.txt', 'two\n')
  commitAll()
  // Git ends a merge with conflicts as a failure, and leaves them in the index and the files for
  // the checks below.
  expect(() => git('', 'merge', '--quiet', 'side')).toThrow()

  // The file now holds `ours`, `theirs` and three marker lines. Against our one line, that is 4
  // added and none removed.
  const both = { path: 'both.txt', status: 'UU', additions: 4, deletions: 0 }
  // We changed this file and the other side deleted it. Git leaves our version in place, so no
  // line differs.
  const gone = { path: 'gone.txt', status: 'UD', additions: 0, deletions: 0 }
  for (const mode of ['all', 'unstaged'] as const) {
    // oxlint-disable-next-line no-await-in-loop
    const files = (await changes(mode))?.repositories[0]?.files
    expect(files).toEqual([
      { ...both, comparisonStatus: 'UU' },
      { ...gone, comparisonStatus: 'UD' },
    ])
  }
  const asked = { mode: 'unstaged', repository: '', file: 'both.txt' } as const
  const { diff } = await new Checkout(root, context.system).diff(asked, program)
  expect(diff).toContain('@@ -1 +1,5 @@')
})

test('a file is compared with the last commit, or with what is staged', async () => {
  git('', 'init', '--quiet', '--initial-branch=main')
  write('kept.txt', 'one\n')
  write('old.txt', 'one\ntwo\nthree\nfour\n')
  // Both files are still untracked, so nothing is staged and no repository is listed.
  expect(await changes('staged')).toMatchObject({ repositories: [] })
  commitAll()
  git('', 'mv', 'old.txt', 'new.txt')
  // The rename is staged but this edit is not, which gives the letters `RM` and lets the three
  // comparisons differ.
  write('new.txt', 'one\ntwo\nthree\nfour!\n')
  // Names that Git could take for an option or a pattern, and one with a space. The NUL in the
  // picture makes it count as binary.
  write('--output=x', 'odd\n')
  write('*.txt', 'all\n')
  write('a picture.png', 'GIF\0')

  const files = async (mode: CheckoutComparison) => (await changes(mode))?.repositories[0]?.files
  const untracked = [
    { path: '*.txt', status: '??', additions: 1 },
    { path: '--output=x', status: '??', additions: 1 },
    { path: 'a picture.png', status: '??', binary: true },
  ]
  const renamed = { path: 'new.txt', status: 'RM', additions: 1, deletions: 1 }
  expect(await files('all')).toEqual([
    ...untracked,
    { ...renamed, previousPath: 'old.txt', comparisonStatus: 'R' },
  ])
  // What is staged already has the new name, so against it the file is merely modified, with no
  // previous path.
  expect(await files('unstaged')).toEqual([...untracked, { ...renamed, comparisonStatus: 'M' }])
  // The staged rename carries the old content unchanged, hence no added or removed lines, and
  // untracked files don't appear.
  expect(await files('staged')).toEqual([
    { ...renamed, previousPath: 'old.txt', comparisonStatus: 'R', additions: 0, deletions: 0 },
  ])

  const checkout = new Checkout(root, context.system)
  const diff = async (file: string) =>
    (await checkout.diff({ mode: 'all', repository: '', file }, program)).diff
  expect(await diff('new.txt')).toMatch(/rename from old.txt[^]*-four\n\+four!\n$/)
  expect(await diff('--output=x')).toMatch(/@@ -0,0 \+1,1 @@\n\+odd\n$/)
  // Here the shell-like pattern is meant to match: it stages `new.txt` too. If the diff below also
  // took `*.txt` as a pattern, it would go on to that file and not end in `+all`.
  git('', 'add', '--', '*.txt', '--output=x')
  expect(
    await new Checkout(root, context.system).diff(
      { mode: 'staged', repository: '', file: '*.txt' },
      program,
    ),
  ).toMatchObject({ diff: expect.stringMatching(/\+all\n$/) })
  // Git would have created `x` had it read `--output=x` as an option.
  expect(existsSync(at('x'))).toBe(false)
})

test('settings, hooks and links of the folder start nothing and lead nowhere', async () => {
  git('', 'init', '--quiet', '--initial-branch=main')
  write('a.txt', 'one\n')
  commitAll()
  git('', 'branch', 'other')
  write('a.txt', 'two\n')
  write('b.txt', 'secret\n')
  commitAll()

  // Every program that the folder names leaves a mark.
  const mark = at('started')
  // Whatever setting or hook starts this script, the file `started` gives it away.
  write('mark.sh', `#!/bin/sh\ntouch '${mark}'\n`)
  chmodSync(at('mark.sh'), 0o755)
  const foreign = at('mark.sh')
  const named = [
    'fsmonitor',
    'pager',
    'editor',
    'sshcommand',
    'askpass',
    'gitproxy',
    'alternaterefscommand',
  ]
  const settings = `
    [core]
      ${named.map((name) => `${name} = ${foreign}`).join('\n')}
      hookspath = ${at('hooks')}
      worktree = /etc
    [diff]
      external = ${foreign}
    [diff "x"]
      command = ${foreign}
      textconv = ${foreign}
    [filter "x"]
      clean = ${foreign}
      smudge = ${foreign}
      required = true
    [merge "x"]
      driver = ${foreign}
    [alias]
      status = !${foreign}
      diff = !${foreign}
    [remote "origin"]
      url = ext::${foreign}
      promisor = true
    [extensions]
      partialclone = origin
      worktreeconfig = true
  `
  write('more', settings)
  // Git reads this second file because `worktreeconfig` is turned on in the settings.
  writeFileSync(at('.git/config.worktree'), settings)
  const before = readFileSync(at('.git/config'), 'utf8')
  // The same settings come in directly and once more through an include, after the ones that `git
  // init` wrote.
  writeFileSync(at('.git/config'), `${before}${settings}[include]\npath = ${at('more')}\n`)
  // The drivers named `x` do nothing until attributes assign them to files; this assigns them to
  // all.
  writeFileSync(at('.git/info/attributes'), '* diff=x filter=x merge=x\n')
  for (const hook of ['post-checkout', 'post-index-change', 'reference-transaction']) {
    // Covers the folder that `hookspath` names as well as Git's usual one.
    for (const folder of ['hooks', '.git/hooks']) {
      write(`${folder}/${hook}`, `#!/bin/sh\ntouch '${mark}'\n`)
      chmodSync(at(`${folder}/${hook}`), 0o755)
    }
  }
  // One submodule points above the folder, the other at a link to `/etc`.
  write(
    '.gitmodules',
    '[submodule "x"]\n path = ../..\n url = x\n[submodule "y"]\n path = away\n url = y\n',
  )
  symlinkSync('/etc', at('away'))
  write('a.txt', 'three\n')
  // A missing object would be fetched from the remote.
  const blob = execFileSync('git', ['hash-object', at('b.txt')], { cwd: '/' })
    .toString()
    .trim()
  // A loose object lies in a folder named by the first two digits of its hash. With this one gone
  // and the remote marked as `promisor`, Git would turn to the `ext::` address, which starts the
  // script.
  rmSync(at(`.git/objects/${blob.slice(0, 2)}/${blob.slice(2)}`))

  const checkout = new Checkout(root, context.system)
  for (const mode of ['all', 'staged', 'unstaged'] as const) await checkout.changes(mode, program)
  expect(
    await checkout.diff({ mode: 'all', repository: '', file: 'a.txt' }, program),
  ).toMatchObject({
    diff: expect.stringContaining('+three'),
  })
  // Three ways out: through a link, up with `..`, and into Git's own folder.
  for (const file of ['away/passwd', '../../etc/passwd', '.git/config']) {
    const asked = checkout.diff({ mode: 'all', repository: '', file }, program)
    // A refusal and an empty diff are both fine, as long as no content is shown. The second
    // argument names the path when the check fails.
    expect(await asked.catch(() => ({ diff: '' })), file).toEqual({ diff: '' })
  }
  expect(await checkout.branches(program)).toEqual({
    branches: [
      { name: 'main', current: true },
      { name: 'other', current: false },
    ],
  })
  // `a.txt` holds `three`, which is in neither branch, so switching would lose it and Git
  // declines.
  await expect(checkout.switchTo('other', program)).rejects.toThrow('would be overwritten')
  // Back to what `main` has committed, so nothing stands in the way of the switch.
  write('a.txt', 'two\n')
  await checkout.switchTo('other', program)
  expect(readFileSync(at('a.txt'), 'utf8')).toBe('one\n')
  expect(existsSync(mark)).toBe(false)
  // The folder is as bad as it looks.
  git('', 'status')
  // Shows that the traps work: a plain `git status` sets one off, so the missing mark above means
  // something.
  expect(existsSync(mark)).toBe(true)
})

test('repositories in the folder, around it, and linked ones each tell of their own files', async () => {
  write('one/a.txt', 'one\n')
  write('deep/two/b.txt', 'two\n')
  // Reduces each repository to its path, scope, branch and file names, to compare them at a
  // glance.
  const paths = async (folder: string) => {
    const found = await changes('all', folder)
    return found?.repositories.map(({ repository, branch, files }) => [
      repository.path,
      repository.scope,
      branch,
      files.map(({ path }) => path),
    ])
  }
  const checkout = new Checkout(root, context.system)
  expect(await checkout.changes('all', program)).toEqual({ notGit: true })
  for (const folder of ['one', 'deep/two']) git(folder, 'init', '--quiet', '--initial-branch=main')
  expect(await paths('')).toEqual([
    ['one', undefined, 'main', ['a.txt']],
    ['deep/two', undefined, 'main', ['b.txt']],
  ])

  // The outer one takes the first in as a submodule, and finds the second by itself.
  commitAll('one')
  git('', 'init', '--quiet', '--initial-branch=outer')
  // Git refuses to clone a submodule from a local path unless this protocol is allowed. The commit
  // in `one` comes first, since a submodule has to point at one.
  git('', '-c', 'protocol.file.allow=always', 'submodule', '--quiet', 'add', at('one'), 'part')
  write('deep/c.txt', 'three\n')
  commitAll('deep/two')
  write('deep/two/b.txt', 'changed\n')
  write('part/a.txt', 'changed\n')
  write('one/a.txt', 'changed\n')
  // Asked from `deep`, the outer repository is narrowed to that folder, so `.gitmodules` and
  // `part` are left out. Paths still count from the outer repository's root, not from `deep`.
  expect(await paths('deep')).toEqual([
    ['', 'deep', 'outer', ['deep/c.txt']],
    ['deep/two', undefined, 'main', ['b.txt']],
  ])
  // `part` shows up twice: as an entry that the outer repository has staged, and as a repository
  // with a changed file of its own.
  expect(await paths('')).toEqual([
    ['', undefined, 'outer', ['.gitmodules', 'deep/c.txt', 'part']],
    ['deep/two', undefined, 'main', ['b.txt']],
    ['one', undefined, 'main', ['a.txt']],
    ['part', undefined, 'main', ['a.txt']],
  ])

  // In a linked worktree `.git` is a file that points to the repository in `one`, not a folder.
  git('one', 'worktree', 'add', '--quiet', '-b', 'linked', at('one-linked'))
  write('one-linked/a.txt', 'linked\n')
  expect(await paths('one-linked')).toEqual([['', undefined, 'linked', ['a.txt']]])
})

test('of very many changes only some are told, and that there are more', async () => {
  git('', 'init', '--quiet')
  // One more than the 5000 that are told, the smallest number that has to bring the message.
  for (let count = 0; count < 5001; count += 1) writeFileSync(at(`${count}`), '')
  const [repository] = (await changes())?.repositories ?? []
  expect(repository?.files).toHaveLength(5000)
  expect(repository?.error).toContain('more changed files')
})
