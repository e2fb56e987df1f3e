/**
 * Runs Git on a folder that may come from anywhere. Its settings and hooks could name programs, and Git
 * would start them: so Git gets another folder in place of the one that holds them, with links to the
 * repository's content and settings that only tell how its files are read.
 */

import { copyFile, mkdir, readFile as readText, stat, symlink } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import type { System } from '../base/context.ts'
import { writePrivateFile } from '@zarvo/basics/node/private-file'
import { errorCode, opened, readFile } from '../files/index.ts'
import { type Command, type Finished, run } from '../launch/index.ts'
import type { Repository } from './repository.ts'

/** How to start Git, and where it finds its own programs. */
export interface GitProgram {
  command: Command
  path: string
}

/** What a repository holds beside settings and hooks. */
const CONTENT = [
  'objects',
  'refs',
  'packed-refs',
  'reftable',
  'info',
  'shallow',
  'logs',
  'worktrees',
]

/** All settings that tell how files are read or how the repository is written, and start nothing. */
const SETTINGS = [
  'core.repositoryformatversion',
  'core.filemode',
  'core.symlinks',
  'core.ignorecase',
  'core.precomposeunicode',
  'core.autocrlf',
  'core.eol',
  'core.safecrlf',
  'core.sparsecheckout',
  'core.sparsecheckoutcone',
  'index.sparse',
  'extensions.objectformat',
  'extensions.refstorage',
]
const LARGEST_SETTINGS = 1024 * 1024

/** So long and so much for a question; a change of the files takes the time that it takes. */
const PATIENCE = 20_000
const LARGEST_ANSWER = 16 * 1024 * 1024

/** Runs Git on one repository, and answers what it prints. */
export type Git = (
  words: readonly string[],
  options?: { maxBytes?: number; isChange?: boolean },
) => Promise<GitAnswer>

export interface GitAnswer {
  output: string
  /** There would have been more. */
  isCut: boolean
}

export async function openGit(
  repository: Repository,
  { command, path }: GitProgram,
  { folder, home }: System,
): Promise<Git> {
  const { workTree, own, common } = repository
  const standIn = join(folder.run, 'git', digestOf(`${own}\0${common}`))
  const environment = {
    PATH: path,
    HOME: home,
    LC_ALL: 'C',
    GIT_TERMINAL_PROMPT: '0',
    GIT_ALLOW_PROTOCOL: 'none',
    GIT_NO_LAZY_FETCH: '1',
  }
  await mkdir(standIn, { recursive: true, mode: 0o700 })
  for (const name of CONTENT) await link(join(common, name), join(standIn, name))
  await writeSettings(repository, standIn, (settings) =>
    ended(
      run([...command, 'config', '--file', '-', '--no-includes', '--list', '-z'], {
        folder: parse(standIn).root,
        environment,
        input: settings,
        timeoutMs: PATIENCE,
      }),
    ),
  )

  const words = [
    // The person's own settings hold, but for what would start something or change the answers.
    'core.fsmonitor=false',
    'submodule.recurse=false',
    'core.quotepath=false',
    `core.hookspath=${join(standIn, 'no-hooks')}`,
  ].flatMap((setting) => ['-c', setting])
  const ofRepository = {
    ...environment,
    GIT_DIR: own,
    GIT_COMMON_DIR: standIn,
    GIT_WORK_TREE: workTree,
    GIT_OPTIONAL_LOCKS: '0',
    GIT_LITERAL_PATHSPECS: '1',
  }
  return (asked, { maxBytes = LARGEST_ANSWER, isChange = false } = {}) =>
    ended(
      run([...command, ...words, ...asked], {
        folder: workTree,
        environment: ofRepository,
        // Ended in the middle, a change would leave half of it, and the lock that says so.
        ...(!isChange && { maxBytes, timeoutMs: PATIENCE }),
      }),
    )
}

async function ended(running: Promise<Finished>): Promise<GitAnswer> {
  const { code, output, errors, stopped } = await running
  if (stopped === 'late') throw new Refusal('Git takes too long in this folder.')
  if (code === 0 || stopped) return { output: output.toString(), isCut: stopped === 'large' }
  // Git itself tells best why it refuses.
  throw new Refusal(errors.replace(/^(fatal|error): /, '').trim() || 'Git could not do this.')
}

async function link(target: string, path: string): Promise<void> {
  try {
    // Windows lets everyone make links to folders, but not to files.
    const isCopied = process.platform === 'win32' && !(await stat(target)).isDirectory()
    if (isCopied) await copyFile(target, path)
    else await symlink(target, path, 'junction')
  } catch (failure) {
    // It is there from before, or the repository has none.
    if (!['EEXIST', 'ENOENT'].includes(errorCode(failure) ?? '')) throw failure
  }
}

/** Writes the settings anew when those of the repository are others than before. */
async function writeSettings(
  { own, common }: Repository,
  standIn: string,
  read: (settings: Buffer) => Promise<GitAnswer>,
): Promise<void> {
  const path = join(standIn, 'config')
  const given = [await fileIn(common, 'config'), await fileIn(own, 'config.worktree')]
  const mark = `# ${digestOf(Buffer.concat(given))}`
  const present = await readText(path, 'utf8').catch(() => '')
  if (present.startsWith(mark)) return

  const settings = new Map<string, string>()
  for (const file of given) {
    for (const entry of (await read(file)).output.split('\0')) {
      const [name = '', value = 'true'] = entry.split('\n')
      if (SETTINGS.includes(name) && /^[\w-]+$/.test(value)) settings.set(name, value)
    }
  }
  const lines = [...settings].map(([name, value]) => {
    const [section, key] = name.split('.')
    return `[${section}]\n${key} = ${value}`
  })
  writePrivateFile(path, [mark, ...lines, ''].join('\n'))
}

/** Empty when there is none. */
async function fileIn(folder: string, name: string): Promise<Buffer> {
  try {
    const { bytes } = await opened(folder, (place) => readFile(place, name, LARGEST_SETTINGS))
    return bytes ?? Buffer.alloc(0)
  } catch {
    return Buffer.alloc(0)
  }
}
