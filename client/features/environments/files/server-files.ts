/** What a server's folders are read through. Another server answers over its own channel. */

import type {
  FileChannelCalls,
  RemoteFileListing,
  RemoteFilePlaces,
  RemoteFileTarget,
} from '@zarvo/contracts/daemon/content/file-channel'
import { FILE_CHANNEL_METHODS } from '@zarvo/contracts/daemon'
import type { SourceBridge } from '@zarvo/modules/daemon-bridge'

export interface ServerFileAccess {
  places(): Promise<RemoteFilePlaces>
  list(target: RemoteFileTarget): Promise<RemoteFileListing>
}

/** This computer's files. The service answers each call whole. */
export function localServerFiles(bridge: Pick<SourceBridge, 'serverFiles'>) {
  const { places, pinned, list, find, read, save } = FILE_CHANNEL_METHODS

  async function ask<Method extends keyof FileChannelCalls>(
    method: Method,
    params: FileChannelCalls[Method]['params'],
  ): Promise<FileChannelCalls[Method]['answer']> {
    const result = await bridge.serverFiles({ method, params })
    if (result.ok) return result.value
    throw new Error(result.error)
  }

  return {
    places: () => ask(places, {}),
    /** The folders that were offered as pins are pinned, and need not be offered again. */
    pinned: async (paths: string[]) => void (await ask(pinned, { paths })),
    list: ({ folder, path }: RemoteFileTarget) => ask(list, { folder, path }),
    find: (folder: string) => ask(find, { folder }),
    read: async ({ folder, path }: RemoteFileTarget) => (await ask(read, { folder, path })).file,
    save: async ({ folder, path }: RemoteFileTarget, revision: string, source: string) =>
      (await ask(save, { folder, path, revision, source })).revision,
  }
}
