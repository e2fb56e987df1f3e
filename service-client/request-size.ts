/** How large a page's requests to the local service may be, whichever road they take. */
import { MAX_CONTENT_REQUEST_BYTES } from '@zarvo/contracts/daemon/content/identity'

/** The service's commands that answer a page. */
export type ServiceCommandName = 'content' | 'client-plugins' | 'execution'

const LARGEST: Record<ServiceCommandName, { bytes: number; name: string }> = {
  content: { bytes: MAX_CONTENT_REQUEST_BYTES, name: 'Content' },
  'client-plugins': { bytes: 9 * 1024 * 1024, name: 'Plugin storage' },
  execution: { bytes: 512 * 1024, name: 'Execution' },
}

/** `size` counts the UTF-8 bytes of the request's JSON text. */
export function assertRequestSize(command: ServiceCommandName, size: number): void {
  const { bytes, name } = LARGEST[command]
  if (size > bytes) throw new Error(`${name} request is too large.`)
}
