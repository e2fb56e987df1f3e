/**
 * Runs on the page's audio rendering thread: cuts the sound of one source into frames of 100 ms and
 * hands each to the page.
 */

/** 100 ms at the sample rate of transcription. */
const FRAME_SAMPLES = 1600

declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

export class ZarvoCapture extends AudioWorkletProcessor {
  #frame = new Float32Array(FRAME_SAMPLES)
  #filled = 0

  process([input]: Float32Array[][]): boolean {
    let rest = input?.[0] ?? new Float32Array()
    while (rest.length > 0) {
      const part = rest.subarray(0, FRAME_SAMPLES - this.#filled)
      this.#frame.set(part, this.#filled)
      this.#filled += part.length
      rest = rest.subarray(part.length)
      if (this.#filled === FRAME_SAMPLES) this.#post()
    }
    return true
  }

  /** The frame's memory goes over to the page, so the next one needs its own. */
  #post(): void {
    this.port.postMessage(this.#frame, [this.#frame.buffer])
    this.#frame = new Float32Array(FRAME_SAMPLES)
    this.#filled = 0
  }
}

registerProcessor('zarvo-capture', ZarvoCapture)
