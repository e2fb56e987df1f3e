import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'

type Checks<Command> = { [Field in keyof Command]-?: (value: unknown) => boolean }

/**
 * A client's command once each of its fields has passed a check and no other is there. For commands
 * that the contracts have no parser for.
 */
export function commandOf<Command extends object>(
  value: unknown,
  checks: Checks<Command>,
): Command {
  const fields = Object.entries<(value: unknown) => boolean>(checks)
  const isValid =
    jsonObject(value) &&
    onlyKeys(value, Object.keys(checks)) &&
    fields.every(([name, check]) => check(value[name]))
  if (isValid) return value as Command
  throw new Refusal('The request could not be read.')
}
