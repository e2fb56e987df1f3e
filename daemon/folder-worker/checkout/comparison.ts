/** How the files of one repository differ from what Git has of them. */

import { lstat } from 'node:fs/promises'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import type { ChangedFile, CheckoutComparison } from '@zarvo/contracts/daemon/checkouts'
import { eachOf, isEntryName } from '../../files/index.ts'
import { readComparison, readStatus } from './answers.ts'
import { newFile } from './new-file.ts'
import type { Git, Repository } from '../../git/index.ts'

export interface Comparison {
  branch?: string
  files: ChangedFile[]
  /** There are more than are told. */
  isCut: boolean
  /** Folders in it that are repositories of their own. */
  nested: string[]
  /** What Git compared, in its own words. */
  sides: readonly string[]
  /** Names all that the comparison follows from. */
  signature: string
}

export interface Compared {
  repository: Repository
  git: Git
  /** The folder in it that alone is compared; empty for all of it. */
  scope: string
  mode: CheckoutComparison
}

const MOST_FILES = 5000
const LARGEST_DIFF = 2 * 1024 * 1024
/** Stands where the changes would: nothing has failed, and trying again would not help. */
const TOO_LARGE = 'These changes are too large to show.'

/** Neither programs nor the person's taste decide what a comparison says. */
const PLAINLY = [
  '--no-ext-diff',
  '--no-textconv',
  '--ignore-submodules=dirty',
  '--submodule=short',
  '--no-color',
  '--no-relative',
  '--src-prefix=a/',
  '--dst-prefix=b/',
  '--find-renames',
]
const STATUS =
  'status --porcelain=v2 --branch -z --untracked-files=all --ignore-submodules=dirty'.split(' ')
const DIFFERENCES = ['diff', '--raw', '--numstat', '-z', ...PLAINLY]

/** Two branches that were merged differ about the file. */
const isConflict = (status: string) => /U|AA|DD/.test(status)

/** Takes some time in large repositories; what nothing has changed about is not compared again. */
export async function compare(compared: Compared, before?: Comparison): Promise<Comparison> {
  const { repository, git, scope, mode } = compared
  const limits = scope ? [scope] : []
  const { output, isCut } = await git([...STATUS, '--', ...limits])
  const { head, branch, files, nested } = readStatus(output)
  nested.push(...(await submodulesOf(compared)))
  const signature = digestOf(
    [output, ...(await statesOf(repository, [...files.keys()]))].join('\n'),
  )
  if (before?.signature === signature) return before

  const sides = await sidesOf(compared, head)
  const differences = await git([...DIFFERENCES, ...sides, '--', ...limits])
  const known = readComparison(differences.output)
  const changes: ChangedFile[] = [...known.values()].map((file) => {
    const status = files.get(file.path) ?? `${file.comparisonStatus} `
    return { ...file, status, ...(isConflict(status) && { comparisonStatus: status }) }
  })
  for (const [path, status] of files) {
    // The person has to settle it also where the file still is as it was.
    if (!isConflict(status) || known.has(path)) continue
    changes.push({ path, status, comparisonStatus: status, additions: 0, deletions: 0 })
  }
  const added = mode === 'staged' ? [] : [...files].filter(([, letters]) => letters === '??')
  const total = changes.length + added.length
  changes.push(
    ...(await eachOf(added.slice(0, MOST_FILES), async ([path, status]) => {
      const { diff: _, ...described } = (await newFile(repository.workTree, path)) ?? {}
      return { path, status, ...described }
    })),
  )
  changes.sort((one, other) => (one.path < other.path ? -1 : 1))
  return {
    ...(branch !== undefined && { branch }),
    files: changes.slice(0, MOST_FILES),
    isCut: isCut || total > MOST_FILES,
    nested,
    sides,
    signature,
  }
}

/** Those without a change are in no status, while files in them may have changed. */
async function submodulesOf({ repository, git }: Compared): Promise<string[]> {
  const names = '.gitmodules'
  if (!(await lstat(join(repository.workTree, names)).catch(() => undefined))) return []
  const words = ['config', '--blob', `:${names}`, '--no-includes', '-z', '--get-regexp', '[.]path$']
  const { output } = await git(words).catch(() => ({ output: '' }))
  return output
    .split('\0')
    .map((entry) => entry.slice(entry.indexOf('\n') + 1))
    .filter((path) => path.split('/').every(isEntryName))
}

/** The sizes and times of what Git looks at, which tell that something was written again. */
function statesOf({ workTree, own }: Repository, paths: readonly string[]): Promise<string[]> {
  const files = [
    join(own, 'index'),
    ...paths.slice(0, MOST_FILES).map((path) => join(workTree, path)),
  ]
  return eachOf(files, async (file) => {
    const state = await lstat(file).catch(() => undefined)
    return state ? `${state.size} ${state.mtimeMs}` : ''
  })
}

/** What Git is to compare. Before the first commit, that is with nothing at all. */
async function sidesOf({ git, mode }: Compared, head?: string): Promise<string[]> {
  // Of a conflict, what was staged is this branch's own version.
  if (mode === 'unstaged') return ['--ours']
  const base = head ?? (await git(['hash-object', '-t', 'tree', '/dev/null'])).output.trim()
  return mode === 'staged' ? ['--cached', base] : [base]
}

/** The changes of one file as a unified diff. */
export async function diffOf(
  { repository, git }: Compared,
  { files, sides }: Comparison,
  path: string,
): Promise<string> {
  const { status, previousPath } = files.find((file) => file.path === path) ?? {}
  if (status === '??') {
    const { diff = TOO_LARGE } = (await newFile(repository.workTree, path)) ?? { diff: '' }
    return diff
  }
  const paths = previousPath === undefined ? [path] : [previousPath, path]
  const words = ['diff', ...PLAINLY, ...sides, '--', ...paths]
  const { output, isCut } = await git(words, { maxBytes: LARGEST_DIFF })
  return isCut ? TOO_LARGE : output
}
