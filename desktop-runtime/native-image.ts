/** Pictures as the browser made them; this runtime cannot read or change one. */
export class NativeImage implements Pick<Electron.NativeImage, 'isEmpty' | 'toJPEG' | 'toDataURL'> {
  readonly #jpeg: Buffer

  constructor(jpeg: Buffer = Buffer.alloc(0)) {
    this.#jpeg = jpeg
  }

  isEmpty(): boolean {
    return this.#jpeg.length === 0
  }

  toJPEG(_quality: number): Buffer {
    return this.#jpeg
  }

  toDataURL(): string {
    return `data:image/jpeg;base64,${this.#jpeg.toString('base64')}`
  }

  resize(_options: Electron.ResizeOptions): NativeImage {
    return this
  }
}

export const nativeImage = {
  createFromBuffer: (_bytes: Buffer) => new NativeImage(),
}
