/** One of the person's connections to a service, as a choice. */
export interface OfferedConnection {
  id: string
  /** The name that the person gave it. */
  label: string
  /** `connected`, `needs-sign-in` or `error`; anything else while it is on its way. */
  status: string
}
