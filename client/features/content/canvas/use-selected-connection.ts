/** The connection that the person has selected, and what becomes of connections by their hand. */
import type { CanvasConnection } from '@zarvo/contracts/daemon/content/canvas'
import { computed, ref } from 'vue'
import type { CanvasChanges } from './canvas-changes.ts'
import type { CanvasInteraction } from './canvas-interaction.ts'

export interface SelectedConnectionOptions {
  connections: () => readonly CanvasConnection[]
  interaction: Pick<CanvasInteraction, 'select'>
  changes: CanvasChanges
  /** Nothing can be changed now. */
  locked: () => boolean
}

export function useSelectedConnection(options: SelectedConnectionOptions) {
  const { connections, interaction, changes, locked } = options
  // Holds the id and not the record, so that `selected` follows when the list brings a new record
  // for the connection, and turns undefined once the id is no longer listed.
  const selectedId = ref('')
  const find = (id: string) => connections().find((connection) => connection.id === id)

  return {
    /** It may be gone from the canvas meanwhile. */
    selected: computed(() => find(selectedId.value)),
    // Passes an empty list to the interaction, so that no card stays selected beside the
    // connection.
    select({ id }: CanvasConnection): void {
      selectedId.value = id
      interaction.select([])
    },
    letGo(): void {
      selectedId.value = ''
    },
    remove(id: string): void {
      if (!locked()) void changes.removeConnection(id)
    },
    label(id: string, text: string): void {
      if (!locked()) void changes.labelConnection(id, text)
    },
    // `change` receives the connection as it is listed at the time of the call, and its whole
    // result is handed on. With an unknown id or a lock, `change` does not run at all.
    edit(id: string, change: (connection: CanvasConnection) => CanvasConnection): void {
      const connection = find(id)
      if (connection && !locked()) void changes.editConnection(change(connection))
    },
  }
}

export type SelectedConnection = ReturnType<typeof useSelectedConnection>
