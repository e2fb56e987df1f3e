/** The browser takes a download over while its address still stands. */
const HANDING_OVER = 1000

/** What browsers have offered since 2025, many times as fast. */
const { fromBase64 } = Uint8Array as { fromBase64?: (base64: string) => Uint8Array<ArrayBuffer> }

/** The bytes of a content in base64. */
export function contentBytes(base64: string): Uint8Array<ArrayBuffer> {
  if (fromBase64) return fromBase64(base64)
  const binary = atob(base64)
  const bytes = new Uint8Array(binary.length)
  // A callback for each byte would take seconds for a large file.
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  return bytes
}

/** So many bytes at a time become text: a call takes no more arguments than the platform allows. */
const SLICE = 8192

/** Bytes in base64, as requests and the journal hold them. */
export function bytesBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let start = 0; start < bytes.length; start += SLICE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE))
  }
  return btoa(binary)
}

/** A `data:` address that holds the whole of the data. */
export function dataAddress(data: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(data)
  })
}

/** Gives the person a file to keep, as any download. */
export function saveFile(data: Blob, name: string): void {
  const address = URL.createObjectURL(data)
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), HANDING_OVER)
}

export function downloadBytes(base64: string, mediaType: string, name: string): void {
  saveFile(new Blob([contentBytes(base64)], { type: mediaType }), name)
}
