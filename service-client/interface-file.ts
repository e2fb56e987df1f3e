/**
 * Where the file lies that a page asks for by its path. The status of the refusal, for a path that
 * cannot be read or that leads out of the interface's folder.
 */
import { isAbsolute, join, relative, sep } from 'node:path'

export function interfaceFile(folder: string, pathname: string): string | 400 | 403 {
  let path: string
  try {
    path = join(folder, `.${decodeURIComponent(pathname)}`)
  } catch {
    return 400
  }
  const inside = relative(folder, path)
  const outside = isAbsolute(inside) || inside === '..' || inside.startsWith(`..${sep}`)
  return outside ? 403 : path
}
