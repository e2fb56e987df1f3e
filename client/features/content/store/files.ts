/** File versions that this window downloaded, and the version lists of files that it showed. */

import {
  type ContentDownload,
  type ContentReference,
  type ContentResource,
  contentVersionKey,
  type FileResource,
  type FileVersion,
} from '@zarvo/content-domain/resources'
import { shallowReactive } from 'vue'

export type VersionReference = Required<ContentReference>

/** How many characters of base64 are kept. */
const MOST_KEPT = 64 * 1024 * 1024

/** The version that a file shows now. */
export function currentVersionOf(file: FileResource): VersionReference {
  return { storeId: file.homeStoreId, resourceId: file.id, versionId: file.currentVersion.id }
}

export function createFileCache(
  isKnownStore: (storeId: string) => boolean,
  resource: (id: string) => ContentResource | undefined,
) {
  const downloads = shallowReactive(new Map<string, ContentDownload>())
  const versionHistories = shallowReactive(new Map<string, FileVersion[]>())

  return {
    downloads,
    versionHistories,

    cachedDownload(reference: VersionReference): ContentDownload | undefined {
      return isKnownStore(reference.storeId)
        ? downloads.get(contentVersionKey(reference))
        : undefined
    },

    /** Keeps a download; the oldest ones make room for it. */
    cacheDownload(reference: VersionReference, download: ContentDownload): void {
      if (!isKnownStore(reference.storeId) || download.version.id !== reference.versionId) return
      const key = contentVersionKey(reference)
      downloads.delete(key)
      downloads.set(key, download)
      let kept = 0
      for (const { base64 } of downloads.values()) kept += base64.length
      for (const [oldest, { base64 }] of downloads) {
        if (kept <= MOST_KEPT) break
        downloads.delete(oldest)
        kept -= base64.length
      }
    },

    cachedVersions(file: FileResource): FileVersion[] | undefined {
      return isKnownStore(file.homeStoreId)
        ? versionHistories.get(contentVersionKey(currentVersionOf(file)))
        : undefined
    },

    /** Keeps a file's version list, unless the file has another version by now. */
    cacheVersions(file: FileResource, versions: FileVersion[]): void {
      const reference = currentVersionOf(file)
      const present = resource(file.id)
      const hasChanged =
        present?.kind === 'file' && present.currentVersion.id !== reference.versionId
      if (!isKnownStore(file.homeStoreId) || hasChanged) return
      const ofFile = contentVersionKey({ ...reference, versionId: '' })
      for (const key of versionHistories.keys()) {
        if (key.startsWith(ofFile)) versionHistories.delete(key)
      }
      versionHistories.set(contentVersionKey(reference), versions)
    },

    clear(): void {
      downloads.clear()
      versionHistories.clear()
    },
  }
}
