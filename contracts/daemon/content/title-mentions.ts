/**
 * Mentions in titles. A title stays a plain text; beside it stands a short list that says which of
 * its stretches are mentions. When the title changes, each mention follows its words, moves to the
 * nearest place where they still stand, or is dropped.
 */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { isText } from '@zarvo/basics/text'
import { occurrences } from '../mermaid.ts'
import { optional } from './field-checks.ts'
import { contentLinkTarget, ITEM_LINK, PERSON_LINK } from './identity.ts'
import { type ContentTextLink, isMentionKind } from './rich-document.ts'

/** A stretch of a title that mentions Desk content or a person. */
export interface TitleMention {
  /** The UTF-16 offset in the title where the label begins. */
  start: number
  label: string
  href: string
  kind?: string
}

/** A title as it is stored: mentions are left out when there are none. */
export interface MentioningTitle {
  title: string
  titleMentions?: TitleMention[]
}

const MENTIONS = 20
const TITLE_LENGTH = 240

export const TITLE_MENTION_HREF = new RegExp(`^(?:${ITEM_LINK}|${PERSON_LINK})$`)

export function isTitleMentionHref(value: unknown): value is string {
  return typeof value === 'string' && TITLE_MENTION_HREF.test(value)
}

function mentionProblem(value: unknown): string | undefined {
  if (!jsonObject(value) || !onlyKeys(value, ['start', 'label', 'href', 'kind'])) {
    return 'A title mention has start, label, href and kind.'
  }
  const { start, label, href, kind } = value
  if (!Number.isSafeInteger(start) || Number(start) < 0 || Number(start) > TITLE_LENGTH) {
    return 'A title mention starts inside its title.'
  }
  if (!isText(label, TITLE_LENGTH, true)) {
    return 'A title mention needs a label of 1–240 characters.'
  }
  if (!isTitleMentionHref(href)) return 'A title mention names Desk content or a person.'
  if (kind !== undefined && !isMentionKind(kind)) {
    return 'A title mention kind is a short lowercase word.'
  }
  return undefined
}

/** Why a value is no list of title mentions, whatever the title. */
export function titleMentionsProblem(value: unknown): string | undefined {
  if (value === undefined) return undefined
  if (!Array.isArray(value) || value.length > MENTIONS) {
    return 'Title mentions need a list of at most 20.'
  }
  for (const entry of value) {
    const problem = mentionProblem(entry)
    if (problem) return problem
  }
  return undefined
}

/** The mentions sent with a title, which is the one sent too: not trimmed yet. */
export function parseTitleMentions(value: unknown, title: string): TitleMention[] {
  const problem = titleMentionsProblem(value)
  if (problem) throw new Error(problem)
  let end = 0
  return (value as TitleMention[]).map(({ start, label, href, kind }) => {
    if (start < end || !title.startsWith(label, start)) {
      throw new Error('Each title mention needs its label at its place in the title, in order.')
    }
    end = start + label.length
    return { start, label, href, ...(kind !== undefined && { kind }) }
  })
}

/** The check of the field that stands beside a `title`, in commands that may change one. */
export const titleMentionsField = optional((mentions, { title }) => {
  if (typeof title !== 'string') throw new Error('Send a title’s mentions with the title.')
  parseTitleMentions(mentions, title)
})

function isWordUnit(unit: string | undefined): boolean {
  return unit !== undefined && /^[\p{L}\p{N}]$/u.test(unit)
}

/** Whether an occurrence of a label is not a part of a longer word. */
export function standsAlone(title: string, start: number, label: string): boolean {
  const end = start + label.length
  const cutBefore = isWordUnit(title[start - 1]) && isWordUnit(title[start])
  const cutAfter = isWordUnit(title[end - 1]) && isWordUnit(title[end])
  return !cutBefore && !cutAfter
}

/**
 * The mentions that fit a title, in its order. One whose words still stand at its old place stays
 * there; another takes the nearest free place where they stand as words of their own. Those that
 * began earlier choose first.
 */
export function placeTitleMentions(
  title: string,
  mentions: readonly TitleMention[] | undefined,
): TitleMention[] {
  const placed: TitleMention[] = []
  const isFree = (start: number, { length }: string) =>
    placed.every((other) => start + length <= other.start || start >= endOf(other))

  for (const mention of (mentions ?? []).toSorted((a, b) => a.start - b.start)) {
    const { label } = mention
    const start =
      title.startsWith(label, mention.start) && isFree(mention.start, label)
        ? mention.start
        : nearest(
            mention.start,
            occurrences(title, label).filter(
              (at) => isFree(at, label) && standsAlone(title, at, label),
            ),
          )
    if (start !== undefined && label.trim() !== '') placed.push({ ...mention, start })
  }
  return placed.toSorted((a, b) => a.start - b.start)
}

function endOf({ start, label }: TitleMention): number {
  return start + label.length
}

/** The place nearest to the wanted one; of two equally near, the earlier. */
function nearest(wanted: number, places: readonly number[]): number | undefined {
  return places.toSorted((a, b) => Math.abs(a - wanted) - Math.abs(b - wanted) || a - b)[0]
}

export function storedTitleMentions(
  title: string,
  mentions: readonly TitleMention[] | undefined,
): TitleMention[] | undefined {
  const placed = placeTitleMentions(title, mentions)
  return placed.length > 0 ? placed : undefined
}

/** A title and its mentions as a writer stores them. */
export function storedTitle(title: string, mentions?: readonly TitleMention[]): MentioningTitle {
  const lead = title.length - title.trimStart().length
  const shifted = mentions?.map((entry) => ({ ...entry, start: Math.max(0, entry.start - lead) }))
  const trimmed = title.trim()
  const titleMentions = storedTitleMentions(trimmed, shifted)
  return { title: trimmed, ...(titleMentions && { titleMentions }) }
}

/**
 * Gives a record a new title in place. Given mentions replace its old ones; without any given, the
 * old ones stay wherever the new title still has their words.
 */
export function retitle(
  target: MentioningTitle,
  title: string,
  mentions?: readonly TitleMention[],
): void {
  const trimmed = title.trim()
  const titleMentions = mentions
    ? storedTitle(title, mentions).titleMentions
    : storedTitleMentions(trimmed, target.titleMentions)
  target.title = trimmed
  if (titleMentions) target.titleMentions = titleMentions
  else delete target.titleMentions
}

/** Where a title mentions items; people are not among them. */
export function titleLinks(
  title: string,
  mentions: readonly TitleMention[] | undefined,
): ContentTextLink[] {
  return placeTitleMentions(title, mentions).flatMap((mention) => {
    const targetId = contentLinkTarget(mention.href)
    return targetId ? [{ targetId, start: mention.start, end: endOf(mention) }] : []
  })
}
