/** The kinds of relation that there are, and how each reads from its subject and from its object. */

import type { PredicateEntry, RelationProvenance } from '@zarvo/content-domain/answers'
import type { RuzavureResource } from '@zarvo/content-domain/resources'
import { fieldPredicate, type UserPredicate } from '@zarvo/contracts/daemon/content/relations'
import type { RelationField } from '@zarvo/contracts/daemon/content/ruzavures'
import type { Declarations } from '../surface.ts'

/** What texts link to: made by writing, and never by a command. */
export const LINKS_TO = 'links_to'

const CORE_PREDICATES: readonly UserPredicate[] = [
  { code: LINKS_TO, label: 'links to', inverseLabel: 'linked from' },
  { code: 'references', label: 'references', inverseLabel: 'referenced by' },
  { code: 'about', label: 'is about', inverseLabel: 'has' },
]

/** What follows from other content, which alone can change it. */
export const NATIVE_PREDICATES: Record<RelationProvenance, UserPredicate> = {
  'task-dependency': { code: 'depends_on', label: 'depends on', inverseLabel: 'needed by' },
  'task-parent': { code: 'subtask_of', label: 'subtask of', inverseLabel: 'has subtask' },
  'canvas-card': { code: 'shows', label: 'shows', inverseLabel: 'shown on' },
  'canvas-connection': {
    code: 'connects_to',
    label: 'connects to',
    inverseLabel: 'connected from',
  },
  'calendar-task': { code: 'plans', label: 'plans', inverseLabel: 'planned in' },
  'calendar-desk': { code: 'event_of', label: 'event of', inverseLabel: 'has event' },
}

export type Predicate = Omit<PredicateEntry, 'usage'>

/** All predicates but those of relation fields, which their Ruzavures define. */
export function predicatesOf(
  declarations: Declarations,
  own: readonly UserPredicate[],
): Predicate[] {
  const from = (source: Predicate['source'], predicates: readonly UserPredicate[]) =>
    predicates.map((predicate): Predicate => ({ ...predicate, source, available: true }))
  return [
    ...from('core', CORE_PREDICATES),
    ...from('native', Object.values(NATIVE_PREDICATES)),
    ...declarations.predicates.map((declared): Predicate => ({ ...declared, source: 'plugin' })),
    ...from('user', own),
  ]
}

/** Whether people and agents may make relations of this kind. */
export function canBeAdded({ code, source, available }: Predicate): boolean {
  return available && source !== 'native' && code !== LINKS_TO
}

/** The relation field whose links a predicate names. */
export function relationFieldOf(
  ruzavures: Iterable<RuzavureResource>,
  code: string,
): RelationField | undefined {
  for (const { fields } of ruzavures) {
    for (const field of fields) {
      if (field.type === 'relation' && fieldPredicate(field.id) === code) return field
    }
  }
  return undefined
}
