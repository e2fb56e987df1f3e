/** What most runs were close to, whatever the machine did during some of them. */
export const median = (times: readonly number[]): number =>
  times.toSorted((one, other) => one - other)[times.length >> 1] ?? NaN
