/** A stretch of a title that names an item or a person; the title itself stays a plain text. */
export interface TitleMention {
  /** Where the label begins in the title, in UTF-16 units. */
  start: number
  label: string
  href: string
  kind?: string
}
