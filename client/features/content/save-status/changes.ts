/** What a change that is not saved yet is about, told from its commands. */
import { fieldsOf } from '@zarvo/basics/json'
import { isBlank } from '@zarvo/basics/text'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'

export type ChangeKind = 'create' | 'edit' | 'delete' | 'rename' | 'move'

/** By how the type of a change's first command begins. */
const KINDS: readonly [RegExp, ChangeKind][] = [
  [/^(create|add)-/, 'create'],
  [/^(delete$|delete-|remove-)/, 'delete'],
  [/^rename$/, 'rename'],
  [/^move($|-)/, 'move'],
]

export function changeKind({ commands }: ContentOperation): ChangeKind {
  const type = commands[0]?.type ?? ''
  return KINDS.find(([form]) => form.test(type))?.[1] ?? 'edit'
}

/** The name of the first item that the change names and somebody can name. */
export function changeTitle(
  { commands }: ContentOperation,
  titleOf: (id: string) => string | undefined,
): string | undefined {
  for (const command of commands) {
    const { title, event, changes, task } = fieldsOf(command)
    const given = [title, ...[event, changes, task].map((part) => fieldsOf(part)['title'])]
    const isTitle = (value: unknown): value is string =>
      typeof value === 'string' && !isBlank(value)
    const found = titleOf(command.id) ?? given.find(isTitle)
    if (found !== undefined) return found
  }
  return undefined
}
