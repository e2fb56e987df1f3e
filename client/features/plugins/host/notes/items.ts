/** What plugins show in a note: the docks below its text, and the sections within its page. */
import type { PluginNoteSection } from '@zarvo/plugin-sdk/manifest/types'
import type { PluginInfo } from '../../manager/entry.ts'

/** The note that something stands in. */
export interface NotePlace {
  resourceId: string
  /** What the note is a record of. */
  ruzavures: readonly string[]
  /** The Desk that holds it. */
  workId: string
  /** The note shows. */
  active: boolean
}

export interface NoteItem<Contribution> {
  key: string
  pluginId: string
  contribution: Contribution
}

export function noteItems<Contribution extends PluginNoteSection>(
  plugins: readonly PluginInfo[],
  ruzavures: readonly string[],
  read: (plugin: PluginInfo) => {
    declared?: readonly Contribution[]
    /** The Ruzavures on whose records each of them shows. */
    shownOn: Readonly<Record<string, readonly string[]>>
  },
): NoteItem<Contribution>[] {
  return plugins
    .filter(({ enabled, status }) => enabled && status !== 'error')
    .flatMap((plugin) => {
      const { declared = [], shownOn } = read(plugin)
      const isHere = ({ id, on }: Contribution) =>
        on === 'notes' || (shownOn[id] ?? []).some((ruzavure) => ruzavures.includes(ruzavure))
      const pluginId = plugin.manifest.id
      return declared
        .filter(isHere)
        .map((contribution) => ({ key: `${pluginId}:${contribution.id}`, pluginId, contribution }))
    })
}
