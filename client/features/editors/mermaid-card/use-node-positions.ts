/** Where a person moved the nodes of a diagram: as saved, or as they have it in hand. */
import type { MermaidNodePosition } from '@zarvo/contracts/daemon/mermaid'
import { MAX_MERMAID_POSITIONS } from '@zarvo/contracts/daemon/mermaid'
import { errorMessage } from '@zarvo/modules/errors'
import { computed, ref, shallowRef } from 'vue'

export interface NodePositionsOptions {
  saved: () => readonly MermaidNodePosition[]
  /** Answers false when the positions could not be saved. */
  save: (positions: MermaidNodePosition[]) => Promise<boolean>
  locked: () => boolean
  texts: () => { tooManyPositions: (limit: number) => string; saveFailed: string }
}

export function useNodePositions({ saved, save, locked, texts }: NodePositionsOptions) {
  const draft = shallowRef<MermaidNodePosition[]>()
  const saving = ref(false)
  const error = ref('')

  async function write(positions: MermaidNodePosition[]): Promise<void> {
    error.value = ''
    saving.value = true
    draft.value = positions
    try {
      if (!(await save(positions))) error.value = texts().saveFailed
    } catch (failure) {
      error.value = errorMessage(failure)
    }
    saving.value = false
    draft.value = undefined
  }

  return {
    shown: computed(() => draft.value ?? saved()),
    saving,
    error,
    /** Shows positions that may still change. */
    draw(positions: MermaidNodePosition[] | undefined): void {
      if (!saving.value) draft.value = positions
    },
    async persist(positions: MermaidNodePosition[]): Promise<void> {
      if (locked() || saving.value) return
      if (positions.length > MAX_MERMAID_POSITIONS) {
        error.value = texts().tooManyPositions(MAX_MERMAID_POSITIONS)
        draft.value = undefined
      } else await write(positions)
    },
  }
}
