/** Answers the private scheme with the interface's files, and with nothing outside their folder. */
import { pathToFileURL } from 'node:url'
import { interfaceFile } from '@zarvo/service-client/interface-file'
import { isolationHeaders } from '@zarvo/service-client/page-policy'
import { net } from 'electron'

export async function serveInterfaceFile(folder: string, request: Request): Promise<Response> {
  const { host, pathname } = new URL(request.url)
  if (host !== 'app' || request.method !== 'GET') return refusal(403)
  // A number in place of a path is the status to refuse with.
  const file = interfaceFile(folder, pathname)
  if (typeof file === 'number') return refusal(file)
  // The file URL escapes characters such as `#` that would otherwise cut the path short. A read
  // that fails turns into a 404.
  const response = await net.fetch(pathToFileURL(file).href).catch(() => refusal(404))
  const isolation = Object.entries(isolationHeaders(pathname))
  if (isolation.length === 0) return response
  // The headers of a fetched response cannot be changed, so a new response takes over its body and
  // status with both sets of headers.
  const headers = new Headers([...response.headers, ...isolation])
  return new Response(response.body, { status: response.status, headers })
}

function refusal(status: number): Response {
  return new Response(null, { status })
}
