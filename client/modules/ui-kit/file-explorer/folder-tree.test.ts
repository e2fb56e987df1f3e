/*
 * Tests `useFolderTree` against a bridge that holds each listing back until the test answers it,
 * so that loads, refreshes and reveals can be made to overlap in a chosen order. `openTree`
 * collects the open questions, and `answer` settles them and lets the tree react before the test
 * goes on. Calls that depend on a later answer are started without awaiting them, since the test
 * would otherwise wait for itself. The rows are compared as one string of names, from the root `r`
 * downwards.
 */
import type { ProjectEntry } from '@zarvo/contracts/daemon/project-files'
import { describe, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { useFolderTree } from './folder-tree.ts'

/** Entries by name; folders end in a slash. */
const entriesOf = (folder: string, names: string): ProjectEntry[] =>
  names
    .split(' ')
    .filter(Boolean)
    .map((each) => {
      // With folder `/r`, `a/` becomes the directory `/r/a` and `x` the file `/r/x`.
      const name = each.replace('/', '')
      return {
        file: `${folder}/${name}`,
        name,
        kind: each.endsWith('/') ? 'directory' : 'file',
      }
    })

/** A tree whose listings wait until the test answers them. */
function openTree() {
  const asked: { folder: string; settle: (names: string | Error) => void }[] = []
  // Stands in for a component: `onScopeDispose` needs an active scope, and stopping this one plays
  // the explorer's removal.
  const scope = effectScope()
  const tree = scope.run(() =>
    useFolderTree({
      root: () => ({ file: '/r', name: 'r', kind: 'directory' }),
      opensRoot: true,
      bridge: () => ({
        listDirectory: (folder) =>
          new Promise((resolve) => {
            // A failure is a resolved answer with `ok: false`, not a rejection; `read` in the tree
            // turns it into an error.
            const settle = (names: string | Error) =>
              resolve(
                names instanceof Error
                  ? { ok: false, error: names.message }
                  : { ok: true, value: entriesOf(folder, names) },
              )
            asked.push({ folder, settle })
          }),
      }),
    }),
  )!
  // A timer fires only after the queued promise callbacks have run, so the tree has dealt with the
  // answers by then.
  const turn = () => new Promise((resolve) => setTimeout(resolve))
  return {
    tree,
    scope,
    /** The folders whose listings are waited for. */
    waiting: () => asked.map(({ folder }) => folder),
    names: () => tree.rows.value.map(({ name }) => name).join(' '),
    /** Answers the oldest question about each of these folders. */
    async answer(answers: Record<string, string | Error>) {
      for (const [folder, names] of Object.entries(answers)) {
        const [question] = asked.splice(
          asked.findIndex((each) => each.folder === folder),
          1,
        )
        question!.settle(names)
      }
      // What the tree asks in response to these answers needs another call of `answer`. An empty
      // one just lets pending steps run.
      await turn()
    },
  }
}

async function openedTree() {
  const opened = openTree()
  void opened.tree.load('/r')
  await opened.answer({ '/r': 'a/ b/ x' })
  return opened
}

describe('listing', () => {
  it('asks once for a folder, however many want it', async () => {
    const { tree, waiting, answer, names } = await openedTree()
    tree.expand('/r/a')
    void tree.load('/r/a')
    void tree.load('/r/a')
    // Waits for the root first, then joins the listing that is already under way instead of asking
    // again.
    void tree.reveal('/r/a/y')
    expect([waiting(), [...tree.loading.value]]).toEqual([['/r/a'], ['/r/a']])
    await answer({ '/r/a': 'y' })
    void tree.load('/r/a')
    expect([waiting(), names()]).toEqual([[], 'r a y b x'])
  })

  it('reports a failure and can be tried again', async () => {
    const { tree, answer, names, waiting } = await openedTree()
    tree.expand('/r/a')
    void tree.load('/r/a')
    await answer({ '/r/a': new Error('Locked') })
    expect([tree.error.value, names(), tree.loading.value.size]).toEqual(['Locked', 'r a b x', 0])
    // A failed listing is not stored and is no longer pending, so this asks anew.
    void tree.load('/r/a')
    expect(waiting()).toEqual(['/r/a'])
  })
})

describe('refreshing', () => {
  it('drops what was asked before, and shows the new rows as a whole', async () => {
    const { tree, answer, names, waiting } = await openedTree()
    tree.expand('/r/a')
    void tree.load('/r/a')
    void tree.refresh()
    expect(tree.loading.value.size).toBe(0)
    await answer({ '/r/a': new Error('Too late') })
    await answer({ '/r': 'a/ new' })
    // The new root listing is known, but the open `/r/a` is still being read, so the old rows
    // stay. The late error belongs to an earlier generation and is ignored.
    expect([names(), waiting(), tree.error.value]).toEqual(['r a b x', ['/r/a'], ''])
    await answer({ '/r/a': 'y' })
    expect(names()).toBe('r a y new')
  })

  it('forgets the folders that are not open', async () => {
    const { tree, names, waiting } = await openedTree()
    tree.collapse('/r')
    // With the root closed there is nothing to list, so this finishes without an answer and leaves
    // no listings behind.
    await tree.refresh()
    tree.expand('/r')
    expect(names()).toBe('r')
    void tree.load('/r')
    expect(waiting()).toEqual(['/r'])
  })

  it('includes a folder that is opened meanwhile', async () => {
    const { tree, answer, names } = await openedTree()
    void tree.refresh()
    tree.expand('/r/b')
    // Asked after the refresh began, so its answer counts and shows at once. The refresh still
    // reads `/r/b` itself in its next round, which replaces `early` with `late`.
    void tree.load('/r/b')
    await answer({ '/r/b': 'early', '/r': 'a/ b/' })
    expect(names()).toBe('r a b early x')
    await answer({ '/r/b': 'late' })
    expect(names()).toBe('r a b late')
  })

  it('brings everything else up to date when one folder cannot be read', async () => {
    const { tree, answer, names } = await openedTree()
    tree.expand('/r/a')
    void tree.load('/r/a')
    await answer({ '/r/a': 'y' })
    void tree.refresh()
    await answer({ '/r': 'a/ new' })
    await answer({ '/r/a': new Error('Locked') })
    // The unreadable folder keeps its former `y`, while the root shows its new listing.
    expect([names(), tree.error.value]).toEqual(['r a y new', 'Locked'])
    void tree.refresh()
    // When the root itself fails, `/r/a` is not even asked for, and the former rows stay.
    await answer({ '/r': new Error('Gone') })
    expect([names(), tree.error.value]).toEqual(['r a y new', 'Gone'])
  })
})

describe('revealing', () => {
  it('opens the way to a file and asks again for a folder that did not have it', async () => {
    const { tree, answer, names, waiting } = await openedTree()
    void tree.load('/r/a')
    await answer({ '/r/a': 'y' })
    const found = tree.reveal('/r/a/new')
    // Gives the reveal a turn to open `/r/a`, miss the file among the known entries and ask for
    // the folder again.
    await answer({})
    expect([names(), waiting()]).toEqual(['r a y b x', ['/r/a']])
    await answer({ '/r/a': 'new y' })
    expect([await found, names()]).toEqual([true, 'r a new y b x'])
  })

  it('stops for a later reveal, for a refresh and where there is no way', async () => {
    const { tree, answer, names } = await openedTree()
    const first = tree.reveal('/r/a/y')
    await answer({})
    const second = tree.reveal('/r/b/z')
    await answer({})
    await answer({ '/r/a': 'y', '/r/b': 'z' })
    // The overtaken reveal leaves `/r/a` listed but closed, so `y` does not show.
    expect([await first, await second, names()]).toEqual([false, true, 'r a b z x'])

    const third = tree.reveal('/r/a/none/y')
    // Can be awaited directly: `/r/a` is already listed and has no folder `none`, so nothing is
    // asked.
    expect(await third).toBe(false)
    const fourth = tree.reveal('/r/b/none')
    await answer({})
    void tree.refresh()
    // The answer does contain the file, but the refresh has ended the reveal before it arrives.
    await answer({ '/r/b': 'none' })
    expect(await fourth).toBe(false)
    expect(await tree.reveal('/elsewhere')).toBe(false)
  })
})

it('takes no answer once the explorer is gone', async () => {
  const { tree, scope, answer, names } = await openedTree()
  tree.expand('/r/a')
  void tree.load('/r/a')
  // Stopping the scope raises the generation, so the late failure neither sets the error nor
  // changes the rows.
  scope.stop()
  await answer({ '/r/a': new Error('Too late') })
  expect([names(), tree.error.value]).toEqual(['r a b x', ''])
})
