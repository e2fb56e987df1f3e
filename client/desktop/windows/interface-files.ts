/** Answers the private scheme with the interface's files, and with nothing outside their folder. */
import { pathToFileURL } from 'node:url'
import { interfaceFile } from '@zarvo/service-client/interface-file'
import { net } from 'electron'

export async function serveInterfaceFile(folder: string, request: Request): Promise<Response> {
  const { host, pathname } = new URL(request.url)
  if (host !== 'app' || request.method !== 'GET') return refusal(403)
  const file = interfaceFile(folder, pathname)
  if (typeof file === 'number') return refusal(file)
  return net.fetch(pathToFileURL(file).href).catch(() => refusal(404))
}

function refusal(status: number): Response {
  return new Response(null, { status })
}
