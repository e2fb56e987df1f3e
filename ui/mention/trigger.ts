/** Finds what a person types to mention something: "@" or "[[" and the first letters, before the caret. */

export interface MentionTrigger {
  /** Where the trigger begins in the text before the caret. */
  start: number
  query: string
  trigger: '[[' | '@' | '#'
  /** The link was typed to its end: it is resolved at once instead of offering suggestions. */
  closed?: true
}

const CLOSED_LINK = /(?:^|[^[])\[\[([^[\]\r\n]{1,200})\]\]$/
const OPEN_LINK = /(?:^|[^[])\[\[([^[\]\r\n]{0,200})$/

/** A trigger inside a word, as in an e-mail address, means nothing. */
const BOUNDARY = String.raw`(?:^|[\s([{"'])`
/** A name ends at a space; a path, which has a slash, may hold spaces. */
const AT = new RegExp(`${BOUNDARY}@([^\\s@/]{0,64}|[^@/\\r\\n]{1,64}/[^@\\r\\n]{0,400})$`)
const HASH = new RegExp(`${BOUNDARY}#(\\p{L}[^#\\r\\n]{0,120})$`, 'u')

/** `captures` turns on "#", which begins a new record in the middle of a text. */
export function parseMentionTrigger(
  before: string,
  { captures = false }: { captures?: boolean } = {},
): MentionTrigger | undefined {
  const closed = CLOSED_LINK.exec(before)?.[1]
  if (closed?.trim()) {
    return {
      start: before.length - closed.length - '[[]]'.length,
      query: closed,
      trigger: '[[',
      closed: true,
    }
  }
  const found = (trigger: MentionTrigger['trigger'], pattern: RegExp) => {
    const query = pattern.exec(before)?.[1]
    if (query === undefined) return undefined
    return { start: before.length - query.length - trigger.length, query, trigger }
  }
  return found('[[', OPEN_LINK) ?? found('@', AT) ?? (captures ? found('#', HASH) : undefined)
}
