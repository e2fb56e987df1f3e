import { hasUnits } from '@zarvo/basics/text'

const MOST_NAMES = 200

/** Names for which a view asks icons. Both sides of its frame check them: either could be spoken to alone. */
export function checkNames(
  names: unknown,
  units: number,
  sentence: string,
): asserts names is string[] {
  const isList = Array.isArray(names) && names.length <= MOST_NAMES
  if (!isList || !names.every((name) => hasUnits(name, 0, units))) throw new Error(sentence)
}
