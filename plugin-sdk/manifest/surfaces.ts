/** Which of a manifest's views can stand where. It reads lists that may not be checked yet. */
import { fieldsOf, type JsonObject, jsonObjects } from '@zarvo/basics/json'

export interface Surfaces {
  isView(id: unknown): boolean
  isDialog(id: unknown): boolean
  /** In the application's own look, and no dialog. */
  isThemed(id: unknown): boolean
  /** Opens in a tab: no dialog, no sidebar and no page of Settings. */
  isDocked(id: unknown): boolean
  isDockedOrDialog(id: unknown): boolean
}

export function surfacesOf({ views, activities, settings }: JsonObject): Surfaces {
  const declared = new Map(jsonObjects(views).map((view) => [view.id, view]))
  const hosted = new Set(
    [...jsonObjects(activities), ...jsonObjects(settings)].map(({ view }) => view),
  )
  const isDialog = (id: unknown) => fieldsOf(declared.get(id)).presentation === 'dialog'
  const isDockedOrDialog = (id: unknown) => declared.has(id) && !hosted.has(id)
  return {
    isView: (id) => declared.has(id),
    isDialog,
    isThemed: (id) => fieldsOf(declared.get(id)).theme === 'zarvo' && !isDialog(id),
    isDocked: (id) => isDockedOrDialog(id) && !isDialog(id),
    isDockedOrDialog,
  }
}
