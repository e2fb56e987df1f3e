/**
 * The programs of a plugin, which run in the open folder. That may come later than the plugin: until then
 * each request says what is missing, and the first one after it goes on.
 */
import { NO_FOLDER } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import type { Broker } from '../plugins/index.ts'

export function programsInFolder(
  open: () => Promise<Broker>,
  /** Opens the folder that the window has, if its tab has not done so. Answers whether there is one. */
  reachFolder: () => Promise<boolean>,
): Broker {
  let opened: Promise<Broker> | undefined

  async function openNow(): Promise<Broker> {
    try {
      return await open()
    } catch (failure) {
      // Any other reason holds as long as the plugin runs.
      if (errorMessage(failure) !== NO_FOLDER) throw failure
      if (await reachFolder()) return open()
      opened = undefined
      throw new Error('Open a folder before running programs in it.')
    }
  }

  return {
    request: async (method, args) => (await (opened ??= openNow())).request(method, args),
    dispose: async () => (await opened?.catch(() => undefined))?.dispose(),
  }
}
