/** Pictures of image files, as `data:` addresses that chats can show. */

import { contentBytes, dataAddress, drawPicture, encodePicture } from '@zarvo/modules/file-data'

export interface Picture {
  src: string
  /** Pixels. */
  width: number
  height: number
}

/** Small enough for a chat, and for a model that reads it. */
const LONG_SIDE = 720
const LIMITS = { qualities: [0.85, 0.75, 0.6, 0.45], maxBytes: 320 * 1024 }

/** The file as it is; nothing when it is no readable image. */
export async function originalPicture(base64: string, mediaType: string): Promise<Picture | null> {
  const decoded = await decode(new Blob([contentBytes(base64)], { type: mediaType }))
  if (!decoded) return null
  const { width, height } = decoded
  decoded.close()
  return { src: `data:${mediaType};base64,${base64}`, width, height }
}

/** A small copy; nothing when the file is no readable image, or no copy of it is small enough. */
export async function scaledPicture(image: Blob): Promise<Picture | null> {
  const decoded = await decode(image)
  if (!decoded) return null
  const scale = Math.min(1, LONG_SIDE / Math.max(decoded.width, decoded.height))
  const scaled = (side: number) => Math.max(1, Math.round(side * scale))
  const [width, height] = [scaled(decoded.width), scaled(decoded.height)]
  const encoded = await encodePicture(drawPicture(decoded, width, height), LIMITS)
  return encoded ? { src: await dataAddress(encoded), width, height } : null
}

function decode(image: Blob): Promise<ImageBitmap | undefined> {
  return createImageBitmap(image).catch(() => undefined)
}
