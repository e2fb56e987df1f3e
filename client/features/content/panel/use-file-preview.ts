/** Reads the version of a file that a view shows, and tells what it can show of it. */
import type { FileResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { contentBytes } from '@zarvo/modules/file-data'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { type ContentFilePreview, contentFilePreview } from '../files/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'

export function useFilePreview(
  navigation: ContentNavigation,
  resource: () => FileResource,
  versionId: () => string,
  /** The view follows the text by itself, and need not read what others and it itself save. */
  isFollowing: () => boolean,
) {
  /** The last version that came; it stays while another one is on its way. */
  const read = shallowRef<{ mediaType: string; bytes: Uint8Array<ArrayBuffer>; revision: number }>()
  const error = ref('')
  const loading = ref(false)
  /** Only the newest request counts. */
  let request = 0

  async function load(force = false): Promise<void> {
    const current = ++request
    const { homeStoreId: storeId, id: resourceId } = resource()
    error.value = ''
    loading.value = true
    try {
      const reference = { storeId, resourceId, versionId: versionId() }
      const { base64, version } = await navigation.download(reference, force)
      if (current === request) {
        const { revision } = resource()
        read.value = { mediaType: version.mediaType, bytes: contentBytes(base64), revision }
      }
    } catch (failure) {
      if (current === request) error.value = errorMessage(failure)
    } finally {
      if (current === request) loading.value = false
    }
  }
  watch(versionId, () => isFollowing() || void load(), { immediate: true })
  watch(
    () => navigation.isOnline,
    (isOnline) => isOnline && error.value !== '' && void load(),
  )

  const name = computed(() => navigation.resourceTitle(resource().id) ?? resource().title)
  const preview = computed((): ContentFilePreview | undefined => {
    if (!read.value) return undefined
    const { mediaType, bytes } = read.value
    return contentFilePreview(name.value, mediaType, bytes)
  })

  const media = computed(() => {
    const shown = preview.value
    return shown && shown.kind !== 'text' && shown.kind !== 'binary' ? shown.mediaType : undefined
  })
  /**
   * Where the page reads the bytes of a picture, a PDF or a recording. A new address starts all of them
   * anew, so that it lasts as long as the bytes, whatever the file is called.
   */
  const address = ref('')
  const release = () => URL.revokeObjectURL(address.value)
  watch(
    [() => read.value?.bytes, media],
    ([shown, type]) => {
      release()
      address.value = shown && type ? URL.createObjectURL(new Blob([shown], { type })) : ''
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    request += 1
    release()
  })

  return {
    preview,
    bytes: computed(() => read.value?.bytes),
    /** The item's revision when this was read. */
    revision: computed(() => read.value?.revision ?? 0),
    address,
    error,
    loading,
    reload: () => load(true),
  }
}
