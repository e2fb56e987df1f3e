/**
 * The Latin letter of a key in lower case, or nothing: where the keys type another script, the one that
 * stands in its place on a Latin keyboard.
 */
export function keyLetter({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const typed = key.toLowerCase()
  if (/^[a-z]$/.test(typed)) return typed
  return code.startsWith('Key') ? code.slice('Key'.length).toLowerCase() : ''
}
