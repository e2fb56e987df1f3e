/** The account's picture: cut from a file that the person chose, and copied small for icons. */

import { contentBytes, dataAddress, drawPicture, encodePicture } from '@zarvo/modules/file-data'

export interface PictureTexts {
  unreadable: string
  tooDetailed: string
}

const QUALITIES = [0.9, 0.8, 0.7, 0.6, 0.5]

/** The centred square of a file's picture, in base64. */
export async function pictureFromFile(
  file: Blob,
  pixels: number,
  maxBytes: number,
  text: PictureTexts,
): Promise<string> {
  const bitmap = await createImageBitmap(file).catch(() => {
    throw new Error(text.unreadable)
  })
  const encoded = await encodePicture(drawSquare(bitmap, pixels), {
    qualities: QUALITIES,
    maxBytes,
  })
  if (!encoded) throw new Error(text.tooDetailed)
  const [, base64 = ''] = (await dataAddress(encoded)).split(',')
  return base64
}

/** A small copy of a picture, both as `data:` addresses. */
export async function pictureThumbnail(picture: string, pixels = 64): Promise<string> {
  const [, type, base64] = /^data:([^;,]+);base64,(.+)$/s.exec(picture) ?? []
  if (!base64) throw new Error('Not a picture')
  const bitmap = await createImageBitmap(new Blob([contentBytes(base64)], { type }))
  const surface = drawSquare(bitmap, pixels)
  return dataAddress(await surface.convertToBlob({ type: 'image/webp', quality: 0.85 }))
}

/** Scales the centred square of a picture, and lets go of the picture. */
function drawSquare(bitmap: ImageBitmap, pixels: number): OffscreenCanvas {
  const { width, height } = bitmap
  const side = Math.min(width, height)
  const [left, top] = [(width - side) / 2, (height - side) / 2]
  return drawPicture(bitmap, pixels, pixels, [left, top, side, side])
}
