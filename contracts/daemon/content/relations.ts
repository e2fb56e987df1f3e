import type { TextQuote } from '../mermaid.ts'
import type { ContentReference } from './identity.ts'

/** An exact quote from an item at one of its revisions, which shows why a relation holds. */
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
