/** What the store and the window both read from a command alone. */

import type { ContentCommandType } from '@zarvo/contracts/daemon/content/operation'

/** Whether a command makes the item that it names. Predicates are kept in one that is always there. */
export function makesItem(type: ContentCommandType): boolean {
  return type.startsWith('create-') && type !== 'create-predicate'
}
