import type { TextQuote } from '../mermaid.ts'

/** An item as relations name it: never one version of a file. */
export interface RelationEnd {
  storeId: string
  resourceId: string
}

/** An exact quote from an item at one of its revisions, which shows why a relation holds. */
export interface RelationEvidence {
  source: RelationEnd
  revision: number
  quote: TextQuote
}

export type RelationCommand =
  | {
      type: 'add-relation'
      id: string
      subject: RelationEnd
      predicate: string
      object: RelationEnd
      evidence?: RelationEvidence
    }
  | { type: 'remove-relation'; id: string }
  /** The commands on predicates name the store's registry as `id`. */
  | {
      type: 'create-predicate' | 'edit-predicate'
      id: string
      code: string
      label: string
      inverseLabel: string
    }
  | { type: 'delete-predicate'; id: string; code: string }
