/** A file that Git does not know yet. It is read here, since Git would follow a link on its way. */

import { lstat, readlink } from 'node:fs/promises'
import { atEntry, readFile } from '../../files/index.ts'

/** Empty for a file that is too large. */
export interface NewFile {
  additions?: number
  binary?: true
  diff?: string
}

/** The largest file whose lines are counted and shown. */
const LARGEST = 2 * 1024 * 1024
/** Git, too, takes a file for binary that has a NUL so early. */
const TELLING = 8000

/** Nothing when it is gone. */
export async function newFile(workTree: string, path: string): Promise<NewFile | undefined> {
  try {
    return await atEntry(workTree, path, async (place, name) => {
      const found = await lstat(place.at(name))
      const isLink = found.isSymbolicLink()
      const mode = isLink ? '120000' : found.mode & 0o100 ? '100755' : '100644'
      const bytes = isLink
        ? Buffer.from(await readlink(place.at(name)))
        : (await readFile(place, name, LARGEST)).bytes
      return bytes ? described(path, mode, bytes) : {}
    })
  } catch {
    return undefined
  }
}

function described(path: string, mode: string, bytes: Buffer): NewFile {
  const header = `diff --git a/${path} b/${path}\nnew file mode ${mode}\n`
  if (bytes.subarray(0, TELLING).includes(0)) {
    const diff = `${header}Binary files /dev/null and b/${path} differ\n`
    return { binary: true, diff }
  }
  const lines = bytes.length === 0 ? [] : bytes.toString().split(/(?<=\n)/)
  if (lines.length === 0) return { additions: 0, diff: header }
  const end = lines.at(-1)?.endsWith('\n') ? '' : '\n\\ No newline at end of file\n'
  const hunk = `--- /dev/null\n+++ b/${path}\n@@ -0,0 +1,${lines.length} @@\n`
  return { additions: lines.length, diff: `${header}${hunk}+${lines.join('+')}${end}` }
}
