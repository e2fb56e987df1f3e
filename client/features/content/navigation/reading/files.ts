/** Downloads file versions and lists them, each once however many ask. */

import { CONTENT_FILE_ELSEWHERE } from '@zarvo/contracts/daemon'
import {
  type ContentDownload,
  contentVersionKey,
  type FileResource,
  type FileVersion,
} from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { currentVersionOf, type VersionReference } from '../../store/index.ts'
import type { NavigationState } from '../state.ts'
import type { ContentWriting } from '../surface.ts'

/** Has a file version brought here from the device that added it. */
export type FetchFile = (versionId: string) => Promise<{ done: boolean; problem?: string }>

/**
 * Two layers keep requests down: the store's cache answers what has arrived, and the maps below
 * answer what is still on its way.
 */
export function createFiles(
  { store, bridge, messages }: NavigationState,
  creation: ContentWriting['creation'],
  fetchFile?: FetchFile,
) {
  const downloads = new Map<string, Promise<ContentDownload>>()
  const histories = new Map<string, Promise<FileVersion[]>>()

  /** One request for everybody who asks for the same thing meanwhile. */
  function shared<Value>(
    running: Map<string, Promise<Value>>,
    key: string,
    ask: () => Promise<Value>,
  ): Promise<Value> {
    const known = running.get(key)
    if (known) return known
    // The entry goes when the request ends, whether it succeeded or not. A failure reaches
    // everybody who shared it, but the next ask starts afresh.
    const asked = ask().finally(() => running.delete(key))
    running.set(key, asked)
    return asked
  }

  async function requestDownload(reference: VersionReference): Promise<ContentDownload> {
    // A new file opens before it is saved.
    await creation(reference.resourceId)
    try {
      return await bridge.request({ method: 'download', reference })
    } catch (failure) {
      // Only a file that is on another device is worth fetching, and only where a way to fetch was
      // given. Any other failure goes to the caller unchanged.
      if (!fetchFile || !errorMessage(failure).includes(CONTENT_FILE_ELSEWHERE)) throw failure
    }
    const { done, problem } = await fetchFile(reference.versionId)
    if (!done) throw new Error(messages().navigation.fileElsewhere(problem))
    // Asked a second time now that the file has been brought here. A failure of this request is
    // final.
    return bridge.request({ method: 'download', reference })
  }

  return {
    async download(reference: VersionReference, force = false): Promise<ContentDownload> {
      // Force passes over the cache only. It still joins a download of the same version that is
      // already running.
      const kept = force ? undefined : store.cachedDownload(reference)
      if (kept) return kept
      return shared(downloads, contentVersionKey(reference), async () => {
        const { home } = store
        const download = await requestDownload(reference)
        if (download.version.id !== reference.versionId) {
          throw new Error('Downloaded content does not match the requested file version.')
        }
        // If the window changed its home meanwhile, the caller still gets the answer, but the
        // cache of the new home must not.
        if (store.home === home) store.cacheDownload(reference, download)
        return download
      })
    },

    async fileVersions(file: FileResource): Promise<FileVersion[]> {
      const kept = store.cachedVersions(file)
      if (kept) return kept
      // The history belongs to the whole file, so the request leaves the version out. The key
      // below keeps it, so that an ask made after a new version arrived doesn't join an older
      // request.
      const { versionId: _current, ...reference } = currentVersionOf(file)
      return shared(histories, contentVersionKey(currentVersionOf(file)), async () => {
        await creation(file.id)
        const { home } = store
        const versions = await bridge.request({ method: 'versions', reference })
        if (store.home === home) store.cacheVersions(file, versions)
        return versions
      })
    },
  }
}
