/** Files that come with a new Desk. They travel with it in one request, so there is only so much room. */
import type { FileUpload } from '@zarvo/contracts/daemon/content/canvas'
import { MAX_CONTENT_REQUEST_BYTES } from '@zarvo/contracts/daemon'
import { errorMessage } from '@zarvo/modules/errors'
import { useLocale, useMessages, useTranslated } from '@zarvo/ui/messages'
import { type Ref, ref, shallowRef } from 'vue'
import { contentUpload, fileTitle } from '../../content/index.ts'
import { worksMessages } from '../messages/index.ts'

/** For everything in the request besides the Overview and the files. */
const OVERHEAD = 65_536

export interface Attachment {
  key: string
  title: string
  upload: FileUpload
}

const sizeOf = ({ title, upload }: Omit<Attachment, 'key'>) => upload.base64.length + title.length

/** `overviewSize` is how much of the room the Overview takes; what went wrong last goes to `error`. */
export function useAttachments(overviewSize: () => number, error: Ref<string>) {
  const locale = useLocale()
  const texts = useMessages(worksMessages)
  const translated = useTranslated()
  const attachments = shallowRef<readonly Attachment[]>([])
  /** How many files are being read. */
  const reading = ref(0)

  function add(title: string, upload: FileUpload) {
    const added = { key: crypto.randomUUID(), title, upload }
    const size = [...attachments.value, added].reduce((sum, file) => sum + sizeOf(file), 0)
    if (size + overviewSize() + OVERHEAD > MAX_CONTENT_REQUEST_BYTES) {
      error.value = texts.value.create.tooLarge(title)
    } else attachments.value = [...attachments.value, added]
  }

  return {
    attachments,
    reading,

    async attach(files: readonly File[]): Promise<void> {
      error.value = ''
      reading.value += files.length
      for (const file of files) {
        try {
          add(fileTitle(file), await contentUpload(file, locale.value))
        } catch (failure) {
          error.value = `${file.name}: ${translated(errorMessage(failure))}`
        } finally {
          reading.value--
        }
      }
    },

    remove(key: string): void {
      attachments.value = attachments.value.filter((file) => file.key !== key)
      error.value = ''
    },
  }
}
