/** What all tabs of the explorer share: the cluster they act on, and how an action is run. */
import { useMessages } from '@zarvo/ui/messages'
import { computed, inject, type InjectionKey, provide, ref, shallowRef } from 'vue'
import { createBridge } from '../bridge.ts'
import { clusterMessages } from '../messages/index.ts'
import { Cancelled, useOperations } from '../operations.ts'
import type { Navigation, Session, Tab, Target, Told, ToolResult } from '../protocol.ts'
import { actionFields } from './action-fields.ts'
import { plainText } from './plain-text.ts'
import { useSessions } from './use-sessions.ts'

/**
 * An open yes-or-no question. Whoever shows it has to call `answer`: until then the action that
 * asked stays waiting and every further question is refused.
 */
interface Question {
  title: string
  detail: string
  answer: (yes: boolean) => void
}

/**
 * The target while no cluster is chosen. The empty `context` is the mark for that: `targetText` is
 * then empty and the list of resources asks the worker for nothing.
 */
const NOWHERE: Target = { context: '', namespace: 'default', kubeconfig: '' }

/**
 * An empty namespace reads as `default`, and an empty kubeconfig adds nothing. So `dev` with both
 * empty gives `dev / default`, and with the kubeconfig `/tmp/k` it gives `dev / default (/tmp/k)`.
 */
export function targetLabel({ context, namespace, kubeconfig }: Target): string {
  return `${context} / ${namespace || 'default'}${kubeconfig && ` (${kubeconfig})`}`
}

/** A sandboxed page has no other way to the clipboard. */
function copyText(text: string): boolean {
  const field = Object.assign(document.createElement('textarea'), { value: text })
  // The field has to be in the page and selectable for the copy command to work, so it is made
  // transparent instead of being hidden with `display: none`.
  field.style.cssText = 'position: fixed; opacity: 0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  return isCopied
}

export type Explorer = ReturnType<typeof createExplorer>

const explorerKey: InjectionKey<Explorer> = Symbol('kubernetes-explorer')

/**
 * Works only during the setup of a component below the one that called `createExplorer`, as
 * `inject` needs both.
 */
export function useExplorer(): Explorer {
  const explorer = inject(explorerKey)
  if (!explorer) throw new Error('This belongs into the explorer')
  return explorer
}

export function createExplorer() {
  const messages = useMessages(clusterMessages)
  const { ask, onTold } = createBridge(() => messages.value.bridge)
  const operations = useOperations(() => messages.value.operation)
  const tab = ref<Tab>('explore')
  const sessions = useSessions(ask, () => messages.value.sessions)

  const target = shallowRef<Target>(NOWHERE)
  // Starts below the worker's first version, which is 0, so that the first target told is adopted.
  // `sequence` starts at -1 for the same reason.
  let targetVersion = -1
  const shown = shallowRef<Pick<Navigation, 'kind' | 'title'>>({ kind: 'pods', title: 'Pods' })
  let sequence = -1
  /** Another one whenever the list of resources is to be read anew, with what that is called. */
  const wanted = shallowRef<{ label: string }>()
  // Each call makes a new object, so watchers of `wanted` run again even when the label is the
  // same as before.
  const want = (label: string) => (wanted.value = { label })
  const question = shallowRef<Question>()

  // Answers whether the target was newer. One with an equal or lower version is dropped, and
  // `null`, meaning that nothing was ever chosen, becomes `NOWHERE`.
  function adoptTarget(told: { target: Target | null; targetVersion: number }): boolean {
    if (told.targetVersion <= targetVersion) return false
    targetVersion = told.targetVersion
    target.value = told.target ?? NOWHERE
    return true
  }

  /** Messages and answers overtake each other: only what is newer counts. */
  function navigate(told: Navigation): void {
    // The target and the view are counted apart. With sequence 4 already seen, a message with
    // sequence 3 but a newer target version still changes the target, leaves tab and kind alone,
    // and has the list read again.
    const isElsewhere = adoptTarget(told)
    if (told.sequence > sequence) {
      sequence = told.sequence
      shown.value = { kind: told.kind, title: told.title }
      tab.value = told.tab
      want(messages.value.frame.openView)
    } else if (isElsewhere) want(messages.value.explore.refreshTarget)
  }

  function hear(told: Exclude<Told, { type: 'response' }>): void {
    if (told.type === 'navigate') navigate(told)
    else if (told.type === 'target') {
      if (adoptTarget(told)) want(messages.value.explore.refreshTarget)
    } else {
      // `end` is there only once the session has ended, and is put into the status only while the
      // sessions are being looked at.
      const end = sessions.hear(told)
      if (end !== undefined && tab.value === 'sessions') operations.status.value = end
    }
  }
  onTold(hear)

  const explorer = {
    ask,
    messages,
    ...operations,
    tab,
    target,
    shown,
    wanted,
    sessions,
    question,
    navigate,
    fields: actionFields(),

    /** Goes on only if the person says so. */
    confirm(title: string, detail: string): Promise<void> {
      return new Promise((resolve, reject) => {
        const refuse = () => reject(new Cancelled())
        // There is room for one question. A second one is refused at once as `Cancelled`, since
        // replacing the first would leave its promise open for ever.
        if (question.value) return refuse()
        question.value = {
          title,
          detail,
          answer(yes) {
            // Cleared whatever the answer is, as a question left here would make `confirm` refuse
            // all later ones.
            question.value = undefined
            if (yes) resolve()
            else refuse()
          },
        }
      })
    },

    /** The text of a tool's answer, or nothing when the answer is a session that shows by itself. */
    outputOf(answer: ToolResult | Session | string): string | undefined {
      if (typeof answer === 'string') return answer
      // Only a session has an `id`. It is added, which also makes it the active one, and its tab
      // is brought to the front; `undefined` tells the caller that there is no text to show.
      if ('id' in answer) {
        sessions.add(answer)
        tab.value = 'sessions'
        return undefined
      }
      // Empty streams are dropped before joining, so that output on `stderr` alone does not begin
      // with a blank line.
      const text = plainText([answer.stdout, answer.stderr].filter(Boolean).join('\n'))
      return text || messages.value.frame.finished
    },

    async copy(label: string, text: string): Promise<void> {
      const isCopied = await operations.run(label, () => {
        // The browser reports a refused copy as `false`. Throwing makes it a failure of the
        // operation, so that it does not pass for a success.
        if (!copyText(text)) throw new Error(messages.value.resource.copyFailed)
      })
      if (isCopied) operations.status.value = messages.value.resource.copied
    },
    targetText: computed(() => (target.value.context ? targetLabel(target.value) : '')),
  }
  provide(explorerKey, explorer)
  return explorer
}
