/** The browser takes the file over while the address still stands. */
const HANDING_OVER = 1000

/** Gives the person a JSON text as a file to keep. */
export function downloadJson(text: string, name: string): void {
  const address = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), HANDING_OVER)
}
