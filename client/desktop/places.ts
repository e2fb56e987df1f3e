/** Where the shell finds its files, and the address at which the interface lives. */
import { basename, dirname, join, resolve } from 'node:path'
import { DEVELOPMENT_SERVER_VARIABLE } from './settings.ts'

export interface Places {
  /** Holds the local service's programs, under `daemon/dist`. */
  appRoot: string
  /** The interface's built pages, which the private scheme serves. */
  interfaceFolder: string
  icon: string
  interfaceUrl: URL
  /** The interface's origin, as the local service hears it; a private scheme has no other. */
  parentOrigin: string
  developmentServer: URL | undefined
}

/** The name of the one file that holds an installed application's files. */
const ARCHIVE = 'app.asar'

export function findPlaces(
  shellFolder: string,
  packaged: boolean,
  environment: NodeJS.ProcessEnv,
): Places {
  const files = resolve(shellFolder, '../../..')
  // Programs cannot be started out of the archive: they lie in a folder beside it.
  const appRoot = basename(files) === ARCHIVE ? join(dirname(files), 'runtime') : files
  const interfaceFolder = join(dirname(shellFolder), 'ui')
  const server = packaged ? undefined : environment[DEVELOPMENT_SERVER_VARIABLE]
  const developmentServer = server ? new URL(server) : undefined
  const interfaceUrl = developmentServer ?? new URL('zarvo://app/index.html')
  const pictures = developmentServer
    ? join(appRoot, 'client/applications/renderer/public')
    : interfaceFolder
  return {
    appRoot,
    interfaceFolder,
    icon: join(pictures, 'icon-512.png'),
    interfaceUrl,
    parentOrigin: originOf(interfaceUrl),
    developmentServer,
  }
}

/** Protocol and host: the standard `origin` of a private scheme's address is `null`. */
export function originOf({ protocol, host }: URL): string {
  return `${protocol}//${host}`
}

/** Whether an address is the interface's own page, whatever its query and fragment. */
export function isInterfaceUrl(interfaceUrl: URL, address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, host, pathname } = new URL(address)
  return (
    protocol === interfaceUrl.protocol &&
    host === interfaceUrl.host &&
    pathname === interfaceUrl.pathname
  )
}
