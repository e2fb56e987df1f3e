/** An editor of scripts that understands them, as far as the code tools do. */
import { linter } from '@codemirror/lint'
import type { Extension } from '@codemirror/state'
import { type EditorView, hoverTooltip, keymap } from '@codemirror/view'
import type { LocaleInput } from '@zarvo/ui/messages'
import { codeEditorMessages } from '../messages.ts'
import { type Ask, askAtCaret, createAsk } from './asking.ts'
import type { CodeToolsProvider } from './code-tools.ts'
import { scriptCompletion } from './completion.ts'
import { signatureHelp } from './signature.ts'
import { tooltipContent } from './tooltip-content.ts'

export { codeToolsKey } from './code-tools.ts'

/** Milliseconds after the last letter. */
const CHECK_DELAY = 650

/** `report` takes a message for the status bar; an empty one takes it away. */
export function scriptIntelligence(
  file: string,
  { request, open }: CodeToolsProvider,
  report: (message: string) => void,
  locale: () => LocaleInput,
): Extension {
  const texts = () => codeEditorMessages(locale())
  const ask = createAsk(file, request, report, () => texts().languageUnavailable)

  async function goToDefinition(view: EditorView): Promise<void> {
    const answer = await askAtCaret(ask, view, 'definition')
    if (answer?.definition) open(answer.definition)
    else if (answer) report(texts().noDefinition)
  }
  const definitionKey = {
    key: 'F12',
    run(view: EditorView) {
      void goToDefinition(view)
      return true
    },
  }

  return [
    scriptCompletion(ask),
    signatureHelp(ask),
    keymap.of([definitionKey]),
    linter(async ({ state }) => (await ask(state, 'diagnostics', 0))?.diagnostics ?? [], {
      delay: CHECK_DELAY,
    }),
    hoverInformation(ask),
  ]
}

function hoverInformation(ask: Ask): Extension {
  return hoverTooltip(async (view, position, side) => {
    const { state } = view
    const hover = (await ask(state, 'hover', position))?.hover
    if (!hover || !view.state.doc.eq(state.doc)) return null
    const { from, to, text } = hover
    // The pointer is on the letter beside it.
    if ((position === from && side < 0) || (position === to && side > 0)) return null
    return { pos: from, end: to, above: true, create: () => tooltipContent(text) }
  })
}
