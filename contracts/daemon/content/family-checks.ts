/**
 * The checks that every command family repeats, in the family's own words. A family makes its set
 * once, and the rest of its file then reads like a table of what its records hold.
 */

import { type JsonObject, jsonObject, keyCheck } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'

/**
 * Passes a plain object that has none but the allowed keys and every required one; all allowed keys
 * are required when none are named.
 */
export type RecordCheck = (
  value: unknown,
  allowed: readonly string[],
  required?: readonly string[],
) => JsonObject

export type TextCheck = (
  value: unknown,
  limit: number,
  nonEmpty?: boolean,
) => asserts value is string

export type ListCheck = (value: unknown, limit: number) => asserts value is unknown[]

export function recordCheck(sentence: string): RecordCheck {
  const knownKeys = keyCheck(sentence)
  return (value, allowed, required = allowed) => {
    const entry = knownKeys(value, allowed)
    if (!required.every((key) => Object.hasOwn(entry, key))) throw new Error(sentence)
    return entry
  }
}

/** `subject` begins the sentence, as in "Task text". */
export function textCheck(subject: string): TextCheck {
  return (value, limit, nonEmpty = false) => {
    if (!isText(value, limit, nonEmpty)) {
      throw new Error(`${subject} must contain ${nonEmpty ? 1 : 0}–${limit} characters.`)
    }
  }
}

/** `subject` begins the sentence, as in "A task list". */
export function listCheck(subject: string): ListCheck {
  return (value, limit) => {
    if (!Array.isArray(value) || value.length > limit) {
      throw new Error(`${subject} supports at most ${limit} entries.`)
    }
  }
}

/** Whether no two entries of a list are the same. */
export function distinct(values: readonly unknown[]): boolean {
  return new Set(values).size === values.length
}

/** Makes the test that tells a family's commands from all others by their type. */
export function commandTest<const Type extends string>(
  types: readonly Type[],
): (value: unknown) => value is { type: Type } {
  return (value): value is { type: Type } => jsonObject(value) && isOneOf(types, value.type)
}
