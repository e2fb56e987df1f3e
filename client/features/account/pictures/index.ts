/** The account's picture: cut from a file that the person chose, and copied small for icons. */

export interface PictureTexts {
  unreadable: string
  tooDetailed: string
}

/** Smaller files first by kind, then by quality. */
const KINDS = ['image/webp', 'image/jpeg']
const QUALITIES = [0.9, 0.8, 0.7, 0.6, 0.5]

/**
 * The centred square of a file's picture, in base64. Drawing it anew also drops what the file tells
 * beside the picture, such as where a photo was taken.
 */
export async function pictureFromFile(
  file: Blob,
  pixels: number,
  maxBytes: number,
  text: PictureTexts,
): Promise<string> {
  const bitmap = await createImageBitmap(file).catch(() => {
    throw new Error(text.unreadable)
  })
  const surface = drawSquare(bitmap, pixels)
  for (const type of KINDS) {
    for (const quality of QUALITIES) {
      const encoded = await surface.convertToBlob({ type, quality })
      // A platform that cannot write a kind answers with another one.
      if (encoded.type === type && encoded.size <= maxBytes) {
        const [, base64 = ''] = (await dataAddress(encoded)).split(',')
        return base64
      }
    }
  }
  throw new Error(text.tooDetailed)
}

/** A small copy of a picture, both as `data:` addresses. */
export async function pictureThumbnail(picture: string, pixels = 64): Promise<string> {
  const [, type, base64] = /^data:([^;,]+);base64,(.+)$/s.exec(picture) ?? []
  if (!base64) throw new Error('Not a picture')
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
  const bitmap = await createImageBitmap(new Blob([bytes], { type }))
  const surface = drawSquare(bitmap, pixels)
  return dataAddress(await surface.convertToBlob({ type: 'image/webp', quality: 0.85 }))
}

/** Scales the centred square of a picture, and lets go of the picture. */
function drawSquare(bitmap: ImageBitmap, pixels: number): OffscreenCanvas {
  const { width, height } = bitmap
  const side = Math.min(width, height)
  const surface = new OffscreenCanvas(pixels, pixels)
  const context = surface.getContext('2d')
  if (!context) throw new Error('This window cannot draw pictures.')
  context.imageSmoothingQuality = 'high'
  const [left, top] = [(width - side) / 2, (height - side) / 2]
  context.drawImage(bitmap, left, top, side, side, 0, 0, pixels, pixels)
  bitmap.close()
  return surface
}

function dataAddress(data: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(data)
  })
}
