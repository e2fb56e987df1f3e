/*
 * Mounts the folder tree over a made-up server and compares its rows while folders open, reload
 * and change server. The places that a server answered stay in a map of the module, which outlives
 * a single test. Each test therefore uses environment ids that no earlier one has loaded, or the
 * tree would start with roots already there.
 */
import type { RemoteFileEntry } from '@zarvo/contracts/daemon/content/file-channel'
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { screenMessages } from '../messages/screens/index.ts'
import { useFolders } from './use-folders.ts'

const entry = (path: string, kind: RemoteFileEntry['kind'] = 'directory'): RemoteFileEntry => {
  return { kind, path, name: path.split('/').at(-1) ?? '' }
}

/** A server's folders on the screen, over what each of its folders holds. */
function openFolders(environmentId: string, pins: string[] = []) {
  // Keyed by root folder and path within it. A key that is missing makes `list` fail, which is how
  // a test takes a folder away.
  const folders: Record<string, RemoteFileEntry[]> = {
    '/home/ada:': [entry('src'), entry('notes.md', 'file')],
    '/home/ada:src': [],
  }
  const list = vi.fn(async ({ folder, path }: { folder: string; path: string }) => {
    const entries = folders[`${folder}:${path}`]
    if (!entries) throw new Error('It is gone.')
    return { entries }
  })
  const places = vi.fn(async () => ({ home: '/home/ada', agents: '/home/ada/agents' }))
  const server = ref(environmentId)
  let tree!: ReturnType<typeof useFolders>
  const view = mount({
    setup() {
      tree = useFolders({
        environmentId: () => server.value,
        access: () => ({ places, list }),
        pins: () => pins,
        files: () => false,
        level: () => 1,
        texts: () => screenMessages('en-US').files,
        describe: (failure) => (failure as Error).message,
      })
      return () => null
    },
  })
  const shown = () => tree.rows.value.map(({ level, label }) => `${level} ${label}`)
  // A timeout runs after the pending promise callbacks, so the listing that a toggle asked for is
  // in.
  const settled = () => new Promise((resolve) => setTimeout(resolve))
  async function toggle(label: string) {
    tree.toggle(tree.rows.value.find((row) => row.label === label)!)
    await settled()
  }
  return { folders, list, places, server, tree, view, shown, toggle }
}

it('starts from the agents folder, the pins and the home folder, each once', async () => {
  const { shown } = openFolders('one', ['/home/ada/agents', '/home/ada', '/srv/app/'])
  // Before the places are known only the pins show, named by their last part. Afterwards the first
  // of equal folders wins: the agents root replaces its pin, while the pin `ada` comes before the
  // home folder and keeps its name.
  expect(shown()).toEqual(['1 agents', '1 ada', '1 app'])
  await vi.waitFor(() => expect(shown()).toEqual(['1 Agents folder', '1 ada', '1 app']))
})

it('reads folders as they open, and all that are open again', async () => {
  const { shown, toggle, tree, folders } = openFolders('two')
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  await toggle('Home folder')
  await toggle('src')
  const open = ['1 Agents folder', '1 Home folder', '2 src', '3 Empty folder']
  expect(shown()).toEqual(open)

  folders['/home/ada:src'] = [entry('src/app')]
  delete folders['/home/ada:']
  await tree.reload()
  // `reload` waits for the places but not for the listings, so the old rows still stand here. Then
  // `src` gains `app`, and the failed home folder keeps its entries, with the failure as a note
  // after them.
  expect(shown()).toEqual(open)
  await vi.waitFor(() => expect(shown()).toEqual([...open.slice(0, 3), '3 app', '2 It is gone.']))
  await toggle('Home folder')
  expect(shown()).toEqual(open.slice(0, 2))
})

it('keeps apart what two servers answer', async () => {
  const { shown, server, places } = openFolders('three')
  await vi.waitFor(() => expect(shown()).toHaveLength(2))
  let letGo = () => {}
  const held = new Promise<void>((resolve) => (letGo = resolve))
  // Holds only the next call, the one that the switch to `four` makes, so it has to be set before
  // the id changes.
  places.mockImplementationOnce(async () => {
    await held
    return { home: '/other', agents: '/other/agents' }
  })
  server.value = 'four'
  await nextTick()
  expect(shown()).toEqual([])
  server.value = 'three'
  await nextTick()
  // The held answer arrives when the id is `three` again. Its generation is over, so it is
  // dropped; otherwise `/other` would be stored as the places of `three`.
  letGo()
  await vi.waitFor(() => expect(places.mock.settledResults).toHaveLength(3))
  expect(shown()).toEqual(['1 Agents folder', '1 Home folder'])
  const again = openFolders('four')
  expect(again.shown()).toEqual([])
})
