/** The person's folders, by the names that the desktop runtime gives them. */
import { homedir } from 'node:os'
import { join } from 'node:path'

/**
 * Whichever of the two is set, `Session` reads the folder only when its browser starts.
 */
let applicationName = 'Zarvo'
let userData: string | undefined

function appData(): string {
  if (process.platform === 'win32') {
    return process.env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
  }
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  // With `||` an empty XDG_CONFIG_HOME counts as unset too, whereas an empty APPDATA is taken as
  // it is.
  return process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
}

export const paths = {
  get userData(): string {
    return userData ?? join(appData(), applicationName)
  },
  set userData(folder: string) {
    userData = folder
  },
  nameApplication(name: string): void {
    applicationName = name
  },
}
