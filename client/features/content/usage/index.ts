/**
 * What a saved operation counts as in product usage: what was made or changed, by kind, and never a
 * title, a text or a file's name.
 */

import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { UsageEventName, UsageProperties } from '@zarvo/plugin-sdk/usage-events'

/** As `record` of the usage store takes it. */
export type ContentUsage = {
  [Name in UsageEventName]: { name: Name; properties?: UsageProperties<Name> }
}[UsageEventName]

export function contentUsage({ commands }: Pick<ContentOperation, 'commands'>): ContentUsage[] {
  const events = commands.flatMap((command) => usageOf(command, commands) ?? [])
  const uploads = commands.flatMap((command) =>
    command.type === 'create-file' ? [command.upload.mediaType] : [],
  )
  const [first] = uploads
  if (first !== undefined) {
    const files = Math.min(uploads.length, 1000)
    events.push({ name: 'file_added', properties: { kind: fileKind(first), files } })
  }
  return events
}

function usageOf(
  command: ContentCommand,
  together: readonly ContentCommand[],
): ContentUsage | undefined {
  switch (command.type) {
    case 'create-work':
      return { name: command.container === 'base' ? 'base_created' : 'work_created' }
    case 'create-page':
      return command.ruzavures
        ? { name: 'record_created', properties: { source: 'base' } }
        : { name: 'page_created' }
    case 'create-ruzavure': {
      // A base that comes with its Ruzavures counts as the base alone.
      const { baseId, ruzavure } = command
      if (together.some(({ type, id }) => type === 'create-work' && id === baseId)) return undefined
      const fields = Math.min(ruzavure.fields.length, 64)
      return { name: 'ruzavure_created', properties: { fields } }
    }
    case 'create-view':
      return { name: 'view_created', properties: { layout: command.view.layout } }
    case 'set-ruzavures':
      // A note that becomes a record moves into the base with it.
      return together.some(({ type, id }) => type === 'move' && id === command.id)
        ? { name: 'record_created', properties: { source: 'plus-ruzavure' } }
        : undefined
    case 'create-canvas':
      return { name: 'canvas_created' }
    case 'create-folder':
      return { name: 'folder_created' }
    case 'create-task': {
      const recurring = together.some(
        (other) => other.type === 'create-task-series' && other.sourceId === command.id,
      )
      return { name: 'task_created', properties: { recurring } }
    }
    case 'set-task-state':
      return { name: 'task_status_changed' }
    case 'create-calendar-event':
      return { name: 'calendar_event_created' }
    default:
      return undefined
  }
}

function fileKind(mediaType: string): UsageProperties<'file_added'>['kind'] {
  if (mediaType.startsWith('image/')) return 'image'
  if (mediaType === 'application/pdf') return 'pdf'
  if (/^text\/csv|spreadsheet|ms-excel/.test(mediaType)) return 'spreadsheet'
  return mediaType.startsWith('text/') ? 'text' : 'other'
}
