/**
 * Relations: typed, directed links between two items, perhaps with evidence, an exact quote that
 * shows why the link holds. Whether the items exist, a predicate is registered and a quote matches
 * is for the store to judge.
 */

import { fieldsOf, keyCheck, plainCopy } from '@zarvo/basics/json'
import { isBlank } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import { parseTextQuote, type TextQuote } from '../mermaid.ts'
import { commandTest } from './family-checks.ts'
import { checkFields, type CommandChecks, type FieldChecks, optional } from './field-checks.ts'
import { type ContentReference, contentId, PLUGIN_WORD } from './identity.ts'

export const RELATION_LIMITS = {
  /** Characters of a predicate's label and of its inverse label. */
  label: 80,
  userPredicates: 128,
  pluginPredicates: 16,
  /** Relations in a page: when a query names no number, and at most. */
  page: 100,
  maxPage: 200,
  /** Relations examined for one answer. */
  scan: 2000,
} as const

/** An exact quote from an item at one of its revisions. */
export interface RelationEvidence {
  source: ContentReference
  revision: number
  quote: TextQuote
}

/** A relation type that a person made, read from the subject to the object and back. */
export interface UserPredicate {
  code: string
  label: string
  inverseLabel: string
}

export type RelationCommand =
  | {
      type: 'add-relation'
      id: string
      subject: ContentReference
      predicate: string
      object: ContentReference
      evidence?: RelationEvidence
    }
  | { type: 'remove-relation'; id: string }
  /** The commands on predicates name the store's registry as `id`. */
  | ({ type: 'create-predicate'; id: string } & UserPredicate)
  | ({ type: 'edit-predicate'; id: string } & UserPredicate)
  | { type: 'delete-predicate'; id: string; code: string }

export const RELATION_COMMANDS = [
  'add-relation',
  'remove-relation',
  'create-predicate',
  'edit-predicate',
  'delete-predicate',
] as const satisfies readonly RelationCommand['type'][]

export const isRelationCommand = commandTest(RELATION_COMMANDS)

const CODE_WORD = '[a-z][a-z0-9_]{0,31}'
const predicatePattern = new RegExp(
  `^(?:(?:user:|${PLUGIN_WORD}\\.${PLUGIN_WORD}/)?${CODE_WORD}|field:[A-Za-z0-9-]{1,64})$`,
)

export function isPredicateCode(value: unknown): value is string {
  return typeof value === 'string' && predicatePattern.test(value)
}

/** Whether a predicate is one that a person made. */
export function isUserPredicate(code: string): boolean {
  return code.startsWith('user:')
}

/** The predicate of the links that a base's relation field holds. */
export function fieldPredicate(fieldId: string): string {
  return `field:${fieldId}`
}

/** A code for a new predicate; where it is taken already, the caller adds to it. */
export function userPredicateCode(label: string): string {
  const word = label
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^[^a-z]+|_+$/g, '')
    .slice(0, 28)
  return `user:${word || 'relation'}`
}

/** The trimmed label; `name` begins the sentence that refuses it. */
export function predicateLabel(value: unknown, name = 'Label'): string {
  if (
    typeof value !== 'string' ||
    value.length > RELATION_LIMITS.label ||
    isBlank(value) ||
    /[\0-\x1f]/.test(value)
  ) {
    throw new Error(`${name} must contain 1–${RELATION_LIMITS.label} characters.`)
  }
  return value.trim()
}

const record = keyCheck('Unsupported relation fields.')

/** An item as relations name it: never one version of a file. */
export function relationReference(value: unknown): ContentReference {
  const { storeId, resourceId } = record(value, ['storeId', 'resourceId'])
  return { storeId: contentId(storeId), resourceId: contentId(resourceId) }
}

export function parseRelationEvidence(value: unknown): RelationEvidence {
  const { source, revision, quote } = record(value, ['source', 'revision', 'quote'])
  const reference = relationReference(source)
  if (!isWhole(revision, 1)) throw new Error('Evidence needs the source revision it quotes.')
  return { source: reference, revision, quote: parseTextQuote(quote) }
}

function userCode(value: unknown): void {
  if (!isPredicateCode(value) || !isUserPredicate(value)) {
    throw new Error('User predicates use a user: code.')
  }
}

const USER_PREDICATE: FieldChecks<UserPredicate> = {
  code: userCode,
  label: (label) => predicateLabel(label),
  inverseLabel: (label) => predicateLabel(label, 'Inverse label'),
}

const COMMANDS: CommandChecks<RelationCommand> = {
  'add-relation': {
    subject: relationReference,
    object: relationReference,
    predicate: (predicate) => {
      if (!isPredicateCode(predicate)) throw new Error('Choose a registered predicate.')
    },
    evidence: optional(parseRelationEvidence),
  },
  'remove-relation': {},
  'create-predicate': USER_PREDICATE,
  'edit-predicate': USER_PREDICATE,
  'delete-predicate': { code: userCode },
}

export function parseRelationCommand(value: unknown): RelationCommand {
  const { type } = fieldsOf(value)
  if (!isOneOf(RELATION_COMMANDS, type)) throw new Error('Unknown relation command.')
  checkFields(value, ['type'], { id: contentId, ...COMMANDS[type] }, record)
  return plainCopy(value as RelationCommand)
}
