/** How every part of an editor asks the code tools, and tells the person when they fail. */
import type { EditorState } from '@codemirror/state'
import type { EditorView } from '@codemirror/view'
import type { CodeToolsAnswer, CodeToolsProvider, CodeToolsQuery } from './code-tools.ts'

/** Answers nothing when that failed. */
export type Ask = (
  state: EditorState,
  action: CodeToolsQuery['action'],
  position: number,
) => Promise<CodeToolsAnswer | undefined>

export function createAsk(
  file: string,
  request: CodeToolsProvider['request'],
  report: (message: string) => void,
  unavailable: () => string,
): Ask {
  return async ({ doc }, action, position) => {
    try {
      const answer = await request({ action, file, source: doc.toString(), position, drafts: [] })
      report('')
      return answer
    } catch (failure) {
      report((failure instanceof Error && failure.message) || unavailable())
      return undefined
    }
  }
}

export const caretOf = ({ selection }: EditorState): number => selection.main.head

/** Asks about the caret; what comes once the person has gone on would be about another place. */
export async function askAtCaret(
  ask: Ask,
  view: EditorView,
  action: CodeToolsQuery['action'],
): Promise<CodeToolsAnswer | undefined> {
  const { state } = view
  const answer = await ask(state, action, caretOf(state))
  const isThere = view.dom.isConnected && view.state.doc.eq(state.doc)
  return isThere && caretOf(view.state) === caretOf(state) ? answer : undefined
}
