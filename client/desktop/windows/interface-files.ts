/** Answers the private scheme with the interface's files, and with nothing outside their folder. */
import { isAbsolute, join, relative, sep } from 'node:path'
import { pathToFileURL } from 'node:url'
import { net } from 'electron'

export async function serveInterfaceFile(folder: string, request: Request): Promise<Response> {
  const { host, pathname } = new URL(request.url)
  if (host !== 'app' || request.method !== 'GET') return refusal(403)

  let path: string
  try {
    path = join(folder, `.${decodeURIComponent(pathname)}`)
  } catch {
    return refusal(400)
  }
  const inside = relative(folder, path)
  if (isAbsolute(inside) || inside === '..' || inside.startsWith(`..${sep}`)) return refusal(403)
  return net.fetch(pathToFileURL(path).href).catch(() => refusal(404))
}

function refusal(status: number): Response {
  return new Response(null, { status })
}
