/** The kinds that pictures are written as, the smaller files first. */
const KINDS = ['image/webp', 'image/jpeg']

type Part = [left: number, top: number, width: number, height: number]

export interface PictureLimits {
  /** What is tried for each kind, the best first. */
  qualities: readonly number[]
  maxBytes: number
}

/**
 * Draws a picture, or a part of it, at a size in pixels, and lets go of the picture: decoded photos
 * are large. What its file tells beside the picture, such as where a photo was taken, stays behind.
 */
export function drawPicture(
  picture: ImageBitmap,
  width: number,
  height: number,
  part: Part = [0, 0, picture.width, picture.height],
): OffscreenCanvas {
  const surface = new OffscreenCanvas(width, height)
  const context = surface.getContext('2d')
  if (!context) throw new Error('This window cannot draw pictures.')
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, ...part, 0, 0, width, height)
  picture.close()
  return surface
}

/** The best picture file of what was drawn that is small enough; nothing when none is. */
export async function encodePicture(
  surface: OffscreenCanvas,
  { qualities, maxBytes }: PictureLimits,
): Promise<Blob | undefined> {
  for (const type of KINDS) {
    for (const quality of qualities) {
      const encoded = await surface.convertToBlob({ type, quality })
      // A platform that cannot write a kind answers with another one.
      if (encoded.type === type && encoded.size <= maxBytes) return encoded
    }
  }
  return undefined
}
