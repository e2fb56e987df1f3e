/** Finding Desks by their name and by how their Overview begins. */
import { foldText } from '@zarvo/basics/fold'
import { fieldsOf } from '@zarvo/basics/json'
import type { WorkResource } from '@zarvo/content-domain/resources'

function textOf(node: unknown): string {
  const { text, children } = fieldsOf(node)
  if (typeof text === 'string') return text
  return Array.isArray(children) ? children.map(textOf).join('') : ''
}

/** The first block of an Overview that says something. */
export function beginningOf(editorState: string): string {
  try {
    const { children } = fieldsOf(fieldsOf(JSON.parse(editorState)).root)
    const blocks = Array.isArray(children) ? children : []
    return (
      blocks
        .map(textOf)
        .find((text) => text.trim() !== '')
        ?.trim() ?? ''
    )
  } catch {
    return ''
  }
}

/** Reads each Overview once for as long as it stays the same. */
export function createDeskSearch() {
  const beginnings = new Map<string, { editorState: string; text: string }>()

  function beginning({ id, overview }: WorkResource): string {
    const { editorState } = overview
    const known = beginnings.get(id)
    if (known?.editorState === editorState) return known.text
    const text = foldText(beginningOf(editorState))
    beginnings.set(id, { editorState, text })
    return text
  }

  /** Whether a Desk of this name holds every word of the search. */
  return (search: string) => {
    const words = foldText(search.trim()).split(/\s+/).filter(Boolean)
    return (desk: WorkResource, name: string) => {
      const title = foldText(name)
      return words.every((word) => title.includes(word) || beginning(desk).includes(word))
    }
  }
}
