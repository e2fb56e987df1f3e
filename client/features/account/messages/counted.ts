/** A text about a number of things; `shown` is the number as the interface language writes it. */
export const counted = (one: string, many: string) => (shown: string) =>
  shown === '1' ? one : `${shown} ${many}`
