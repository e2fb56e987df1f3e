/** Thousands of files are drawn and taken away in runs of so many. */
const RUN = 25

export interface Run<Item> {
  /** The place of its first item in the whole list. */
  first: number
  items: Item[]
}

export function runsOf<Item>(items: readonly Item[]): Run<Item>[] {
  const runs: Run<Item>[] = []
  for (let first = 0; first < items.length; first += RUN) {
    runs.push({ first, items: items.slice(first, first + RUN) })
  }
  return runs
}

export const holds = ({ first, items }: Run<unknown>, place: number): boolean =>
  place >= first && place < first + items.length
