/** How this device's connection shows wherever it does: one word, what it means and what helps. */

import type { ExecutionCause } from '@zarvo/contracts/daemon/execution-cause'
import {
  EXECUTION_STAGES,
  type ExecutionStage,
  type ExecutionStatus,
} from '@zarvo/contracts/daemon/execution-registry'
import type { EnvironmentTexts } from './messages/index.ts'

/** What the mark beside a computer's name can say. */
export type ConnectionState = 'connected' | 'connecting' | 'disconnected' | 'unavailable'

/**
 * What a button can ask for. The ids stay the same in every language, while the label beside them
 * is translated.
 */
export type ConnectionAction =
  | 'connect'
  | 'start'
  | 'retry'
  | 'reconnect'
  | 'check-again'
  | 'review-restart'

export interface ConnectionStep {
  stage: ExecutionStage
  label: string
  status: 'done' | 'active' | 'pending'
}

/**
 * What is optional here is left out where it does not apply, so a view can test for its presence.
 */
export interface ConnectionPresentation {
  state: ConnectionState
  label: string
  explanation: string
  action?: { id: ConnectionAction; label: string }
  cause?: ExecutionCause
  steps?: ConnectionStep[]
  slowExplanation?: string
  /** How a browser is connected, line by line. */
  setup?: string[]
}

export interface ConnectionInput {
  /** The window runs in the desktop shell. */
  desktop: boolean
  status: ExecutionStatus
  /** The window belongs to an endpoint. */
  attached: boolean
  /**
   * Counts only while connecting at a known stage, where it adds an explanation of the delay.
   */
  slow: boolean
  /**
   * Counts only while connecting. It replaces the steps with the text for a connection that is
   * coming back.
   */
  recovering: boolean
  /** An update of the local service waits for the person's review. */
  restartReview: boolean
}

type Texts = EnvironmentTexts['connection']

/**
 * Turns a status into what is shown, without keeping anything: the same input and texts give the
 * same result. A waiting review is handled first, then the state decides, and the helpers below
 * fill in the cases of connecting and unavailable.
 */
export function connectionPresentation(
  input: ConnectionInput,
  text: Texts,
): ConnectionPresentation {
  const { desktop, status, restartReview } = input
  // Comes before the status because a review is needed even if the device reports that it is
  // available.
  if (restartReview) {
    return {
      state: 'unavailable',
      label: text.updateRequired,
      cause: 'incompatible-version',
      explanation: text.reviewExplanation,
      action: { id: 'review-restart', label: text.reviewRestart },
    }
  }
  switch (status.state) {
    case 'connecting':
      return connecting(input, text)
    case 'available':
      return {
        state: 'connected',
        label: text.connected,
        explanation: text.environmentConnectedExplanation,
      }
    case 'disconnected':
      return {
        state: 'disconnected',
        label: text.disconnected,
        explanation: desktop ? text.disconnectedDesktop : text.disconnectedBrowser,
        action: { id: 'connect', label: text.connectLocal },
      }
    case 'unavailable': {
      const { cause } = status
      // Spreading an undefined cause adds nothing, so the key is absent instead of being present
      // and undefined.
      return { state: 'unavailable', ...(cause && { cause }), ...unavailable(input, text) }
    }
  }
}

function connecting(
  { status, slow, recovering }: ConnectionInput,
  text: Texts,
): ConnectionPresentation {
  const { stage, reason } = status
  // A recovery wins over a known stage: it shows no steps and explains itself by its own text,
  // while a first connection gives the reason from its status.
  if (recovering || !stage) {
    return {
      state: 'connecting',
      label: recovering ? text.reconnecting : text.connecting,
      explanation: recovering ? text.recoveringExplanation : reason,
    }
  }
  // The order of the stages in the contract is the order of progress. With the current one at
  // place 2, places 0 and 1 are done, 2 is active and later ones are pending.
  const current = EXECUTION_STAGES.indexOf(stage)
  const stepStatus = (place: number) => {
    if (place === current) return 'active'
    return place < current ? 'done' : 'pending'
  }
  return {
    state: 'connecting',
    label: text.connecting,
    explanation: reason,
    steps: EXECUTION_STAGES.map((step, place) => {
      return { stage: step, label: text.steps[step], status: stepStatus(place) }
    }),
    ...(slow && { slowExplanation: stage === 'connecting' ? text.slowStart : text.slow }),
  }
}

type Remedy = Pick<ConnectionPresentation, 'label' | 'explanation' | 'action' | 'setup'>

/**
 * Picks the label, explanation and action by cause. There is no default case, so under strict null
 * checks a cause that is added to the contract fails the type check until it gets a case here.
 */
function unavailable({ desktop, attached, status }: ConnectionInput, text: Texts): Remedy {
  const { cause, reason } = status
  // "as const" keeps the id a literal, which the type of an action's id demands; otherwise it
  // would widen to string.
  const checkAgain = { id: 'check-again', label: text.checkAgain } as const
  const retry = { id: 'retry', label: text.retry } as const
  const label = text.unavailable
  switch (cause) {
    case 'bridge-unavailable': {
      // The order in the array is the order in which the lines are shown to the person: open,
      // pair, then what comes afterwards.
      const { open, pairing, afterwards } = text.browserSetup
      const setup = [open, pairing, afterwards]
      return { label, explanation: text.bridgeUnavailable, action: checkAgain, setup }
    }
    case 'endpoint-stopped':
      return {
        label: text.stopped,
        explanation: text.stoppedExplanation,
        action: { id: 'start', label: text.startLocal },
      }
    case 'endpoint-unreachable':
      return { label, explanation: text.unreachable, action: retry }
    case 'unauthorized':
      return {
        label: text.notAuthorized,
        explanation: desktop ? text.unauthorizedDesktop : text.unauthorizedBrowser,
        action: checkAgain,
      }
    case 'identity-mismatch':
      return {
        label: text.needsConfirmation,
        explanation: text.identityMismatch,
        action: { id: 'reconnect', label: text.useThisServer },
      }
    case 'incompatible-version':
      return { label: text.updateRequired, explanation: text.incompatible, action: checkAgain }
    case 'timeout':
      return { label, explanation: text.timeout, action: checkAgain }
    case 'work-attachment':
      // The general text takes in the reason from the status, so the detail of the failure is
      // kept.
      return { label, explanation: text.workAttachment(reason), action: retry }
    case 'unknown':
      // A window that had no endpoint yet has nothing to retry, so it is offered another check.
      return { label, explanation: reason, action: attached ? retry : checkAgain }
    // An unavailable device without a cause counts as not connected and gets the same action as a
    // disconnected one.
    case undefined:
      return {
        label: text.notConnected,
        explanation: text.notConnectedExplanation,
        action: { id: 'connect', label: text.connectLocal },
      }
  }
}
