/*
 * Checks which icon a name leads to, mostly by comparing addresses with each other, so that few
 * icon names are fixed here. The lookup runs on the real generated tables, and the folder icons
 * must exist as files on disk. The later tests cover the lazily loaded source, which first answers
 * with the icon for any file and then tells its listeners, and the icons handed out as data.
 */
import { existsSync } from 'node:fs'
import { expect, it, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { clientFileIcons } from './client-file-icons.ts'
import { fileIconData } from './file-icon-data.ts'
import { fileIconMatch, fileIconUrl, type FileIconEntry } from './file-icons.ts'

const iconOf = (name: string) => fileIconMatch(name).src
/**
 * A name found in no table gives the fallback, with which the other tests compare.
 */
const any = iconOf('no such name')

test.each([
  ['README.md', 'readme.MD'],
  // The set has no icon for the compound extension, which must not hide the one of its end.
  ['backup.tar.gz', 'backup.gz'],
  ['index.d.ts', 'types.d.ts'],
  ['archive.of.photos.png', 'photo.png'],
])('%s looks like %s', (name, other) => {
  // Needed beside the comparison below, since two unknown names would look alike too.
  expect(fileIconMatch(name).known).toBe(true)
  expect(iconOf(name)).toBe(iconOf(other))
})

it('prefers a whole name to an extension, and a long extension to a short one', () => {
  expect(iconOf('package.json')).not.toBe(iconOf('other.json'))
  expect(iconOf('index.d.ts')).not.toBe(iconOf('index.ts'))
  expect(iconOf('.gitignore')).not.toBe(any)
})

// `constructor` would be found on a plain object used as a table. The empty name has no dot at
// all, and `.` leaves an empty extension.
test.each(['notes', 'constructor', '.', '', 'a.unheard-of'])('"%s" is any file', (name) => {
  expect(fileIconMatch(name)).toEqual({ src: any, known: false })
})

test('folders have icons by name, open and closed, and a tree begins with one of its own', () => {
  const folder = (entry: Partial<FileIconEntry>) =>
    fileIconUrl({ name: 'garden', kind: 'directory', ...entry })
  const icons = [
    folder({}),
    folder({ expanded: true }),
    folder({ name: 'SRC' }),
    folder({ name: 'src', expanded: true }),
    folder({ root: true }),
    folder({ root: true, expanded: true }),
    folder({ folderIcon: 'folder-git' }),
    folder({ folderIcon: 'folder-git', expanded: true }),
  ]
  // All eight must differ, so an open folder can't share its closed icon, nor the root that of an
  // ordinary folder.
  expect(new Set(icons).size).toBe(icons.length)
  for (const icon of icons) {
    // The path is relative to the working directory, so the tests must run from the top of the
    // repository.
    expect(existsSync(`client/applications/renderer/public${icon}`), icon).toBe(true)
  }
  expect(folder({ name: 'src', root: true })).toBe(folder({ root: true }))
})

it('follows the colour scheme where an icon has two variants', async () => {
  const light = ref(true)
  const icons = clientFileIcons(() => light.value)
  const changed = vi.fn()
  const stop = icons.onChange(changed)
  // Until the names have loaded, every file looks like any other.
  expect(icons.get('a.png')).toEqual({ src: any, known: false })
  // The `get` above started the loading, and its end is the first change reported.
  await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce())
  const inLight = [icons.get('a.toml'), icons.get('a.png')]
  light.value = false
  await nextTick()
  // The icon for `toml` has a light variant and the one for `png` has none, so only the first
  // changes.
  expect(icons.get('a.toml')).not.toEqual(inLight[0])
  expect(icons.get('a.png')).toEqual(inLight[1])
  stop()
  light.value = true
  await nextTick()
  // Two calls in all, for the loaded names and the first switch of scheme. The switch after `stop`
  // adds none, and listeners get no arguments.
  expect(changed.mock.calls).toEqual([[], []])
})

it('gives an icon as data to views that load no pictures', async () => {
  const data = await fileIconData(iconOf('notes.toml'))
  // The dot matches no line break, so the drawing has to be a single line.
  expect(decodeURIComponent(data)).toMatch(/^data:image\/svg\+xml,<svg .*<\/svg>$/)
  await expect(fileIconData('/elsewhere.svg')).rejects.toThrow('File icon unavailable.')
})
