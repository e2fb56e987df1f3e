/** What chats can do with the person's files: show and copy pictures, and save files to the device. */

import { isOneOf } from '@zarvo/basics/values'
import type { FileResource } from '@zarvo/content-domain/resources'
import { contentBytes, downloadBytes, drawPicture } from '@zarvo/modules/file-data'
import type { ContentNavigation } from '../navigation/index.ts'
import { currentVersionOf } from '../store/index.ts'
import { originalPicture, type Picture, scaledPicture } from './pictures.ts'

const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp']
/** Decoded photos are large: so many are in work at once. */
const MAKING = 2
const MOST_REMEMBERED = 40

export type ContentFileActions = ReturnType<typeof contentFileActions>

export function contentFileActions(
  navigation: () => Pick<ContentNavigation, 'resource' | 'download'>,
) {
  /** Small pictures by file version, the oldest first. */
  const made = new Map<string, Promise<Picture | null>>()
  const inTurn = createTurns(MAKING)

  function fileOf(id: string): FileResource | undefined {
    const item = navigation().resource(id)
    return item?.kind === 'file' ? item : undefined
  }

  function pictureFileOf(id: string): FileResource | undefined {
    const file = fileOf(id)
    return file && isOneOf(PICTURE_TYPES, file.currentVersion.mediaType) ? file : undefined
  }

  async function read(file: FileResource): Promise<string> {
    return (await navigation().download(currentVersionOf(file))).base64
  }

  async function imageOf(file: FileResource): Promise<Blob> {
    return new Blob([contentBytes(await read(file))], { type: file.currentVersion.mediaType })
  }

  /** The small picture of a file's present version, made once for everybody who asks. */
  function small(file: FileResource): Promise<Picture | null> {
    const { id } = file.currentVersion
    const known = made.get(id)
    if (known) return known
    const making = inTurn(async () => scaledPicture(await imageOf(file)))
    made.set(id, making)
    making.catch(() => {
      if (made.get(id) === making) made.delete(id)
    })
    const [oldest] = made.keys()
    if (oldest !== undefined && made.size > MOST_REMEMBERED) made.delete(oldest)
    return making
  }

  return {
    /** A picture small enough for a chat, or the original; null for what is no such image. */
    async picture(resourceId: string, original = false): Promise<Picture | null> {
      const file = pictureFileOf(resourceId)
      if (!file) return null
      if (!original) return small(file)
      const { mediaType } = file.currentVersion
      return inTurn(async () => originalPicture(await read(file), mediaType))
    },

    async copyPicture(resourceId: string): Promise<void> {
      const file = pictureFileOf(resourceId)
      if (!file) throw new Error('Only a picture can be copied.')
      const image = await imageOf(file)
      // The clipboard takes no other kind.
      const type = 'image/png'
      const copied = image.type === type ? image : await redrawn(image, type)
      await navigator.clipboard.write([new ClipboardItem({ [type]: copied })])
    },

    async downloadFile(resourceId: string): Promise<void> {
      const file = fileOf(resourceId)
      if (!file) throw new Error('This file is not on this device.')
      downloadBytes(await read(file), file.currentVersion.mediaType, file.title)
    },
  }
}

async function redrawn(image: Blob, type: string): Promise<Blob> {
  const decoded = await createImageBitmap(image)
  return drawPicture(decoded, decoded.width, decoded.height).convertToBlob({ type })
}

/** Runs so many actions at a time; the others wait in the order they came. */
function createTurns(most: number) {
  const waiting: (() => void)[] = []
  let running = 0
  return async <Value>(action: () => Promise<Value>): Promise<Value> => {
    if (running < most) running += 1
    else await new Promise<void>((resolve) => waiting.push(resolve))
    try {
      return await action()
    } finally {
      // Whoever waits takes over the turn.
      const next = waiting.shift()
      if (next) next()
      else running -= 1
    }
  }
}
