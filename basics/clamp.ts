/** The number within two bounds that is nearest to a value. Where both cannot be kept, the lower one is. */
export function clamp(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(value, most))
}
