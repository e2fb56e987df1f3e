import { remoteFileFolder } from '@zarvo/contracts/daemon'

/** The folder that the person typed for a new session: none, or one of any server. */
export function sessionFolder(typed: string, refusal: string): string | undefined {
  if (typed === '') return undefined
  try {
    return remoteFileFolder(typed)
  } catch {
    throw new Error(refusal)
  }
}
