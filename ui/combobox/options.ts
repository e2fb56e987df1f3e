/** The options of a combobox: which of them match, and how they are grouped. */

export interface ComboboxOption {
  value: string
  label: string
  group?: string
  /** Further words that a search finds; never shown. */
  keywords?: string
}

/** The options that hold every word of a query anywhere in their label, group or keywords. */
export function matchingOptions(options: ComboboxOption[], query: string): ComboboxOption[] {
  const words = query.trim().toLocaleLowerCase().split(/\s+/)
  return options.filter(({ label, group = '', keywords = '' }) => {
    const text = [label, group, keywords].join(' ').toLocaleLowerCase()
    return words.every((word) => text.includes(word))
  })
}

export interface ComboboxGroup {
  /** Empty for the options that have no group. */
  label: string
  options: ComboboxOption[]
}

/** Gathers options by group, groups in the order in which they first come up. */
export function groupOptions(options: ComboboxOption[]): ComboboxGroup[] {
  const groups = new Map<string, ComboboxOption[]>()
  for (const option of options) {
    const label = option.group ?? ''
    const members = groups.get(label)
    if (members) members.push(option)
    else groups.set(label, [option])
  }
  return [...groups].map(([label, members]) => ({ label, options: members }))
}
