/** Changes of some fields of a task or event, or of the template that makes them. */

import { canonical } from '@zarvo/basics/json'
import { type MentioningTitle, retitle } from '@zarvo/contracts/daemon/content/title-mentions'

export function change<Content extends MentioningTitle>(
  item: Content,
  { title, titleMentions, ...rest }: Partial<Content>,
): void {
  if (title !== undefined) retitle(item, title, titleMentions)
  Object.assign(item, rest)
}

/** Changes an occurrence along with its template, where it still says what the template did. */
export function changeAlong<Content extends MentioningTitle>(
  occurrence: Content,
  former: Content,
  changes: Partial<Content>,
): void {
  const follows = (field: keyof Content) =>
    canonical(occurrence[field]) === canonical(former[field])
  const followed = Object.entries(changes).filter(([field]) =>
    follows(field === 'titleMentions' ? 'title' : (field as keyof Content)),
  )
  change(occurrence, Object.fromEntries(followed) as Partial<Content>)
}
