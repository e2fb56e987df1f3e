/** What the kit's texts are built with. */

export type TimeUnit = 'second' | 'minute' | 'hour' | 'day'

/** The name of what a zoom control zooms, as it reads inside an English sentence. */
export function zoomSubject(name: string): string {
  return name === 'UI Editor' ? name : name.toLowerCase()
}
