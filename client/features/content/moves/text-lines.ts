/** How many web links one paste or drop makes at most. */
export const MAX_PASTED_LINKS = 50

/** The lines of a text that say something. */
export function textLines(text: string): string[] {
  return text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean)
}
