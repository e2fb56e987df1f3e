import type { ContentJournal } from '../journal.ts'

/** A journal without a database, for tests that open windows over one another's entries. */
export function journalInMemory(): ContentJournal {
  const kept = new Map<string, unknown>()
  return {
    get: async (key) => structuredClone(kept.get(key)),
    entries: async (prefix) =>
      [...kept.keys()]
        .filter((key) => key.startsWith(prefix))
        .toSorted()
        .map((key) => [key, structuredClone(kept.get(key))]),
    put: async (key, value) => void kept.set(key, structuredClone(value)),
    async remove(key, value) {
      if (value === undefined || kept.get(key) === value) kept.delete(key)
    },
  }
}
