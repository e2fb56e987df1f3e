/** What task settings and the tasks under them ask of one another. */

import { validTaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type {
  FieldDefinition,
  FieldValue,
  TaskSettings,
} from '@zarvo/contracts/daemon/content/task-settings'
import { invalid } from '../refusal.ts'
import { stateOf } from './settings.ts'

/** Whether a field of this definition can hold a value that passed the contracts' check. */
export function fits({ type, options = [] }: FieldDefinition, value: FieldValue): boolean {
  // Compares ids only, so a retired option still fits. A definition without options has an empty
  // list, and then no id fits.
  const isOption = (id: unknown) => options.some((option) => option.id === id)
  switch (type) {
    case 'text':
    case 'url':
      return typeof value === 'string'
    case 'number':
      return typeof value === 'number'
    case 'checkbox':
      return typeof value === 'boolean'
    case 'date':
      // Ten characters is the length of a plain day such as 2027-01-04, so a longer string with a
      // time is refused here.
      return typeof value === 'string' && value.length === 10 && validTaskDate(value)
    case 'date-time':
      return typeof value === 'object' && !Array.isArray(value)
    case 'select':
      return isOption(value)
    case 'multi-select':
      // An empty list fits, since `every` holds for no entries.
      return Array.isArray(value) && value.every(isOption)
  }
}

/**
 * Stops at the first value that fails. Retired fields are still found by id, so their values pass
 * as long as they fit.
 */
export function checkFields(settings: TaskSettings, values: Record<string, FieldValue>): void {
  for (const [fieldId, value] of Object.entries(values)) {
    const field = settings.fields.find(({ id }) => id === fieldId)
    if (!field) throw invalid('This Desk’s tasks don’t have this field any more.')
    if (!fits(field, value)) throw invalid(`“${field.name}” can’t hold this value.`)
  }
}

/**
 * The state may be in any workflow, including a retired one.
 */
export function checkState(settings: TaskSettings, stateId: string): void {
  if (!stateOf(settings, stateId))
    throw invalid('This Desk’s tasks don’t have this status any more.')
}

/**
 * New settings with whatever they leave out of the former ones although tasks still use it, retired.
 * What a state or a field means to those tasks cannot change either.
 */
export function keepUsed(
  former: TaskSettings,
  settings: TaskSettings,
  isUsed: (definitionId: string) => boolean,
): TaskSettings {
  const retired = { retired: true } as const
  // Each workflow is copied because `home.states` is assigned below; without the copy that would
  // change the caller's settings.
  const workflows = settings.workflows.map((workflow) => ({ ...workflow }))
  for (const { states, ...workflow } of former.workflows) {
    const lost = states.filter((state) => {
      // Searches all the new workflows, so a state that moved to another one counts as kept. The
      // category check applies even when no task uses the state.
      const kept = stateOf(settings, state.id)
      if (kept && kept.category !== state.category) {
        throw invalid(`“${state.name}” can’t change its category. Add another status instead.`)
      }
      return !kept && isUsed(state.id)
    })
    if (lost.length === 0) continue
    const home = workflows.find(({ id }) => id === workflow.id)
    const added = lost.map((state) => ({ ...state, ...retired }))
    // With former states a, b and c, new settings that keep only a, and tasks on b, the workflow
    // ends with a and a retired b, while c is dropped. A workflow that is gone comes back retired,
    // holding just its lost states that are in use.
    if (home) home.states = [...home.states, ...added]
    else workflows.push({ ...workflow, ...retired, states: added })
  }

  const fields = settings.fields.map((field) => keepOptions(former, field, isUsed))
  const lost = former.fields.filter(
    ({ id }) => isUsed(id) && !fields.some((field) => field.id === id),
  )
  return {
    ...settings,
    workflows,
    fields: [...fields, ...lost.map((field) => ({ ...field, ...retired }))],
  }
}

function keepOptions(
  former: TaskSettings,
  field: FieldDefinition,
  isUsed: (optionId: string) => boolean,
): FieldDefinition {
  // A field that is new has no former one, so it passes both checks and returns as given.
  const before = former.fields.find(({ id }) => id === field.id)
  if (before && before.type !== field.type) {
    throw invalid(`“${before.name}” can’t change its type. Add another field instead.`)
  }
  if (!before?.options || !field.options) return field
  const { options } = field
  // `isUsed` is asked about option ids here, and about state and field ids in `keepUsed`, so the
  // callback has to answer for all three.
  const lost = before.options.filter(
    ({ id }) => isUsed(id) && !options.some((option) => option.id === id),
  )
  return {
    ...field,
    options: [...options, ...lost.map((option) => ({ ...option, retired: true as const }))],
  }
}
