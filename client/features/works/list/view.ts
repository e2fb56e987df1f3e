/** How the person wants the list of Desks, on this device. */
import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { computed, reactive, watch } from 'vue'
import { DESK_GROUPINGS, DESK_SORTS, type DeskGrouping, type DeskSort } from './groups.ts'

const KEY = 'work-cards-view'

export interface DeskListView {
  sort: DeskSort
  grouping: DeskGrouping
}

/**
 * Serves as the fallback for unknown values, as the measure for changed, and as the target of
 * reset.
 */
const DEFAULTS: DeskListView = { sort: 'title', grouping: 'kind' }

/**
 * Checks the two settings separately, so an unknown sort does not cost a valid grouping. With
 * nothing kept, the text null is parsed and both defaults apply.
 */
function savedView(): DeskListView {
  let saved: unknown
  try {
    saved = JSON.parse(remembered(KEY) ?? 'null')
  } catch {
    // As if nothing had been saved.
  }
  const { sort, grouping } = fieldsOf(saved)
  return {
    sort: isOneOf(DESK_SORTS, sort) ? sort : DEFAULTS.sort,
    grouping: isOneOf(DESK_GROUPINGS, grouping) ? grouping : DEFAULTS.grouping,
  }
}

export function useDeskListView() {
  const view = reactive(savedView())
  // Watching a reactive object is deep, so setting either field saves the whole view, and so does
  // a reset.
  watch(view, () => remember(KEY, JSON.stringify(view)))
  const changed = computed(
    () => Number(view.sort !== DEFAULTS.sort) + Number(view.grouping !== DEFAULTS.grouping),
  )
  // Assigns into the same object, so those who hold view keep seeing its changes.
  return { view, changed, reset: () => void Object.assign(view, DEFAULTS) }
}
