/**
 * Bringing the conversations that agent harnesses keep on this computer into Desks: what the window
 * asks of the local service, checked and copied without anything it does not name.
 */

import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { hasUnits, isBlank } from '@zarvo/basics/text'
import { isUuid, isWhole } from '@zarvo/basics/values'
import { validAgentSessionId } from '../agents.ts'
import { recordCheck } from './family-checks.ts'
import { contentId, type DeskReference } from './identity.ts'

/** The first text of a proposed Desk's Overview; each note names the conversations it draws on. */
export interface ImportOverview {
  goal: string
  notes: { text: string; sources: string[] }[]
}

/** A Desk proposed from conversations, which are named by their session keys. */
export interface ImportProposal {
  id: string
  title: string
  conversations: string[]
  overview?: ImportOverview
  /** Folder paths, only ever told by the local service: a command carries none. */
  folders: string[]
}

export type ImportCommand =
  | { type: 'history'; days?: number }
  | {
      type: 'propose'
      runId: string
      scanId: string
      backendId: string
      proposals: ImportProposal[]
      /** The person's own words for the agent that improves the proposals. */
      instruction?: string
    }
  | { type: 'connect'; scanId: string; conversations: string[]; work: DeskReference }
  | { type: 'cancel'; runId: string }

export interface ImportConversation {
  id: string
  title: string
  directory: string
  createdAt?: string
}

export interface ImportHistory {
  scanId: string
  conversations: ImportConversation[]
  proposals: (ImportProposal & { repository?: string; updatedAt?: string })[]
  harnesses: {
    backendId: string
    name: string
    conversations: number
    latestAt?: string
    available: boolean
    /** It can propose Desks. */
    proposals: boolean
  }[]
  /** How many conversations were left out, by reason. */
  skipped: { outside: number; missing: number; over: number }
}

export interface ImportConnected {
  folders: string[]
  conversations: number
  failures: { kind: 'folder' | 'conversation'; target: string; message: string }[]
}

/** What the local service answers to each command. */
export interface ImportAnswers {
  history: { history: ImportHistory }
  propose: {
    run:
      | { status: 'ok'; proposals: ImportProposal[] }
      | { status: 'failed' | 'cancelled'; reason: string; message: string }
  }
  connect: { connected: ImportConnected }
  cancel: { cancelled: boolean }
}

const MAX_CONVERSATIONS = 400
const MAX_PROPOSALS = 20
const backendForm = /^[A-Za-z0-9_-]{1,80}$/
/** Every control character save tab and the ends of lines. */
const controls = /[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]/
const deskFields = recordCheck('Unsupported execution fields.')

export function parseImportCommand(value: unknown): ImportCommand {
  const command = fieldsOf(value)
  const { type, days, runId, scanId, work, conversations } = command
  if (typeof type !== 'string') throw new Error('Invalid import command.')
  switch (type) {
    case 'history':
      if (days === undefined) return { type }
      if (!isWhole(days, 1, 365)) throw new Error('Read between 1 and 365 days of history.')
      return { type, days }
    case 'propose':
      return proposalRun(command)
    case 'connect':
      if (!isRunId(scanId) || !isConversations(conversations)) {
        throw new Error('Choose the conversations to connect.')
      }
      return { type, scanId, work: desk(work), conversations: [...new Set(conversations)] }
    case 'cancel':
      if (!isRunId(runId)) throw new Error('Invalid proposal run.')
      return { type, runId }
    default:
      throw new Error('Unknown import command.')
  }
}

function proposalRun(command: JsonObject): ImportCommand {
  const { runId, scanId, backendId, proposals, instruction } = command
  if (
    !isRunId(runId) ||
    !isRunId(scanId) ||
    typeof backendId !== 'string' ||
    !backendForm.test(backendId)
  ) {
    throw new Error('Invalid proposal run.')
  }
  if (!Array.isArray(proposals) || proposals.length < 1 || proposals.length > MAX_PROPOSALS) {
    throw new Error('Propose between 1 and 20 Desks.')
  }
  if (instruction !== undefined && !isImportText(instruction, 500)) {
    throw new Error('Write an instruction of at most 500 characters.')
  }
  const copies = proposals.map(parseProposal)
  const total = copies.reduce((sum, { conversations }) => sum + conversations.length, 0)
  if (total > MAX_CONVERSATIONS) throw new Error('Too many conversations for one proposal run.')
  return {
    type: 'propose',
    runId,
    scanId,
    backendId,
    proposals: copies,
    ...(instruction !== undefined && { instruction: instruction.trim() }),
  }
}

export function parseProposal(value: unknown): ImportProposal {
  const { id, title, conversations, overview } = fieldsOf(value)
  if (!isImportText(id, 100) || !isImportText(title, 80) || !isConversations(conversations)) {
    throw new Error('Invalid import proposal.')
  }
  return {
    id,
    title: title.trim(),
    conversations: [...new Set(conversations)],
    ...(overview !== undefined && { overview: parseOverview(overview) }),
    folders: [],
  }
}

export function parseOverview(value: unknown): ImportOverview {
  const { goal, notes } = fieldsOf(value)
  if (!isImportText(goal, 400) || !Array.isArray(notes) || notes.length > 5) {
    throw new Error('Invalid Overview draft.')
  }
  return { goal, notes: notes.map(overviewNote) }
}

function overviewNote(value: unknown): ImportOverview['notes'][number] {
  const { text, sources } = fieldsOf(value)
  if (!isImportText(text, 300) || !isSessionKeys(sources, 0, 20)) {
    throw new Error('Invalid Overview note.')
  }
  return { text, sources: [...sources] }
}

function desk(value: unknown): DeskReference {
  const { storeId, workId } = deskFields(value, ['storeId', 'workId'], [])
  return { storeId: contentId(storeId), workId: contentId(workId) }
}

/** Runs and scans are named by UUIDs of any version, written in either case. */
function isRunId(value: unknown): value is string {
  return typeof value === 'string' && isUuid(value.toLowerCase())
}

function isImportText(value: unknown, limit: number): value is string {
  return hasUnits(value, 1, limit) && !isBlank(value) && !controls.test(value)
}

function isConversations(value: unknown): value is string[] {
  return isSessionKeys(value, 1, MAX_CONVERSATIONS)
}

function isSessionKeys(value: unknown, min: number, max: number): value is string[] {
  return (
    Array.isArray(value) &&
    value.length >= min &&
    value.length <= max &&
    value.every(validAgentSessionId)
  )
}
