/** A stretch of a title that mentions Desk content or a person. */
export interface TitleMention {
  /** The UTF-16 offset in the title where the label begins. */
  start: number
  label: string
  href: string
  kind?: string
}
