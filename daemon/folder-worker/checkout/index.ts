/** What Git tells of an open folder and the repositories in it. */

import { Refusal } from '@zarvo/basics/refusal'
import type {
  CheckoutAnswer,
  CheckoutComparison,
  GitBranches,
  RepositoryChanges,
} from '@zarvo/contracts/daemon/checkouts'
import { joinEntry, relativeEntry, withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { System } from '../../base/context.ts'
import { forPerson } from '../../base/refusal.ts'
import { explained, FileRefusal, inFolder, namesOf, readFolder } from '../../files/index.ts'
import {
  type GitProgram,
  openGit,
  type Repository,
  repositoryAround,
  repositoryAt,
} from '../../git/index.ts'
import { compare, type Compared, type Comparison, diffOf } from './comparison.ts'

const MOST_REPOSITORIES = 50
/** Where a folder holds more than these, its repositories are not looked for in all of them. */
const MOST_FOLDERS = 2000

/** An answer that took longer is good for some time: asked for without end, it would keep Git busy. */
const LONG = 1000
const RESTS = 5

export class Checkout {
  readonly #root: string
  readonly #system: System
  /** The last comparisons, by their kind and their repository. */
  readonly #known = new Map<string, Comparison>()
  /** What is being found, or good for some more time. */
  readonly #answers = new Map<CheckoutComparison, Promise<CheckoutAnswer>>()

  constructor(root: string, system: System) {
    this.#root = root
    this.#system = system
  }

  /** Windows ask every few seconds; all who ask for the same at once share one answer. */
  changes(mode: CheckoutComparison, program: GitProgram): Promise<CheckoutAnswer> {
    const present = this.#answers.get(mode)
    if (present) return present
    const begun = performance.now()
    const answer = this.#find(mode, program)
    this.#answers.set(mode, answer)
    const forget = () => this.#answers.get(mode) === answer && this.#answers.delete(mode)
    answer.then(() => {
      const cost = performance.now() - begun
      if (cost > LONG) setTimeout(forget, cost * RESTS).unref()
      else forget()
    }, forget)
    return answer
  }

  /** Something was saved: whoever asks next wants to see it. */
  outdate(): void {
    this.#answers.clear()
  }

  /** The changes of one file, given its repository's path and its own in there. */
  async diff(
    {
      mode,
      repository: path,
      file,
    }: { mode: CheckoutComparison; repository: string; file: string },
    program: GitProgram,
  ): Promise<CheckoutAnswer> {
    const workTree = joinEntry((await this.#top()).root, namesOf(path).join('/'))
    const isInside = withinEntry(joinEntry(workTree, namesOf(file).join('/')), this.#root)
    if (!isInside) throw new FileRefusal('outside')
    const repository = await repositoryAt(workTree)
    if (!repository) return { notGit: true }
    const compared = await this.#compared(repository, mode, program)
    const known = this.#known.get(keyOf(compared)) ?? (await compare(compared))
    return { diff: await diffOf(compared, known, file) }
  }

  /** Where Git notes what is staged and checked out. */
  async gitFolder(): Promise<string | undefined> {
    return (await this.#top()).repository?.own
  }

  async branches(program: GitProgram): Promise<GitBranches> {
    const { repository } = await this.#top()
    if (!repository) return { branches: [] }
    const git = await openGit(repository, program, this.#system)
    const format = '--format=%(HEAD)%(refname)'
    const { output } = await git(['for-each-ref', '--sort=-committerdate', format, 'refs/heads'])
    const branches = output.split('\n').map((line) => ({
      name: line.slice(1).replace('refs/heads/', ''),
      current: line.startsWith('*'),
    }))
    // A name that begins so would be taken for an option, and no honest one does.
    return { branches: branches.filter(({ name }) => name !== '' && !name.startsWith('-')) }
  }

  /** Changes the folder's files to those of another branch, however long that takes. */
  async switchTo(name: string, program: GitProgram): Promise<void> {
    const { branches } = await this.branches(program)
    const { repository } = await this.#top()
    if (!repository || !branches.some((branch) => branch.name === name)) {
      throw new Refusal(`There is no branch “${name}” here.`)
    }
    const git = await openGit(repository, program, this.#system)
    await git(['switch', '--no-guess', name], { isChange: true })
    this.outdate()
  }

  /** The repository that the folder lies in, and the folder that all repositories' paths begin at. */
  async #top(): Promise<{ root: string; repository?: Repository }> {
    const repository = await repositoryAround(this.#root)
    return { root: repository?.workTree ?? this.#root, ...(repository && { repository }) }
  }

  async #find(mode: CheckoutComparison, program: GitProgram): Promise<CheckoutAnswer> {
    const { root, repository } = await this.#top()
    const repositories: RepositoryChanges[] = []
    let count = 0
    let next = repository ? [repository] : await this.#below()
    while (next.length > 0) {
      count += next.length
      const found = await Promise.all(next.map((each) => this.#entry(each, root, mode, program)))
      repositories.push(...found.map(({ entry }) => entry))
      const nested = await Promise.all(found.flatMap(({ folders }) => folders).map(repositoryAt))
      next = nested.filter((each) => each !== undefined).slice(0, MOST_REPOSITORIES - count)
    }
    if (count === 0) return { notGit: true }
    const changed = repositories.filter(
      ({ files, error }) => files.length > 0 || error !== undefined,
    )
    return { changes: { checkout: { repositoryRoot: root }, repositories: changed } }
  }

  /** Repositories in a folder that lies in none, two levels deep. */
  async #below(): Promise<Repository[]> {
    const found: Repository[] = []
    let folders = ['']
    let count = 0
    for (let level = 0; level < 2; level += 1) {
      const inner: string[] = []
      for (const folder of folders) {
        const entries = await inFolder(this.#root, folder, readFolder).catch(() => [])
        for (const { name, kind } of entries) {
          if (kind !== 'directory' || (count += 1) > MOST_FOLDERS) continue
          const path = folder === '' ? name : `${folder}/${name}`
          const repository = await repositoryAt(joinEntry(this.#root, path))
          if (!repository) inner.push(path)
          else if (found.push(repository) === MOST_REPOSITORIES) return found
        }
      }
      folders = inner
    }
    return found
  }

  async #compared(
    repository: Repository,
    mode: CheckoutComparison,
    program: GitProgram,
  ): Promise<Compared> {
    const git = await openGit(repository, program, this.#system)
    return { repository, git, mode, scope: relativeEntry(this.#root, repository.workTree) ?? '' }
  }

  async #entry(
    repository: Repository,
    root: string,
    mode: CheckoutComparison,
    program: GitProgram,
  ): Promise<{ entry: RepositoryChanges; folders: string[] }> {
    const { workTree } = repository
    const path = relativeEntry(workTree, root) ?? ''
    const base = mode === 'unstaged' ? 'index' : 'HEAD'
    try {
      const compared = await this.#compared(repository, mode, program)
      const { scope } = compared
      const comparison = await compare(compared, this.#known.get(keyOf(compared)))
      this.#known.set(keyOf(compared), comparison)
      const { branch, files, isCut, nested } = comparison
      return {
        entry: {
          repository: { path, base, ...(scope && { scope }) },
          ...(branch !== undefined && { branch }),
          ...(isCut && { error: 'There are more changed files than can be shown.' }),
          files,
        },
        folders: nested
          .map((inner) => joinEntry(workTree, inner))
          .filter((folder) => withinEntry(folder, this.#root)),
      }
    } catch (failure) {
      const error = forPerson(explained(failure), this.#system.log).message
      return { entry: { repository: { path, base }, error, files: [] }, folders: [] }
    }
  }
}

const keyOf = ({ mode, repository }: Compared) => `${mode} ${repository.workTree}`
