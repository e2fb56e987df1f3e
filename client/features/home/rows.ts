export interface HomeRow {
  id: string
  label: string
  /** The Desk that it lies in. */
  place?: string
  /** When it changed last. */
  time: string
}
