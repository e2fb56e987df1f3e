/**
 * What understands the scripts of a project. Whoever shows their editors provides it; without one they
 * complete words.
 */
import type { Diagnostic } from '@codemirror/lint'
import type { InjectionKey } from 'vue'

/** Places are counted in UTF-16 units, with line breaks of one. */
export interface CodeToolsQuery {
  action: 'complete' | 'signature' | 'definition' | 'diagnostics' | 'hover'
  file: string
  /** The whole text as it stands in the editor. */
  source: string
  position: number
  /** Other texts that are not saved: none so far. */
  drafts: []
}

export interface CodeToolsCompletion {
  label: string
  type?: string
  detail?: string
  /** Inserted in place of the label. */
  apply?: string
  /** What it replaces, where that is not the word before the caret. */
  from?: number
  to?: number
}

/** Only what was asked for is there, and not even that when nothing is known. */
export interface CodeToolsAnswer {
  completions?: readonly CodeToolsCompletion[]
  signature?: string
  /** A place in the provider's own terms. */
  definition?: unknown
  diagnostics?: readonly Diagnostic[]
  hover?: { from: number; to: number; text: string }
}

export interface CodeToolsProvider {
  /** Fails with a sentence for the person. */
  request(query: CodeToolsQuery): Promise<CodeToolsAnswer>
  open(definition: unknown): void
}

export const codeToolsKey: InjectionKey<CodeToolsProvider> = Symbol('code-tools')
