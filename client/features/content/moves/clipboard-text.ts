/** What Copy leaves on the system's clipboard, for notes and other programs. */
import { isTitleMentionHref } from '@zarvo/contracts/daemon'

/** The Markdown link to an item, which notes take as a mention of it. */
export function contentLink(id: string, label: string): string {
  const target = `zarvo:${id}`
  if (!isTitleMentionHref(target)) return label
  return `[${label.replace(/[\\[\]]/g, String.raw`\$&`)}](${target})`
}

/** Some systems keep the lines of a text apart in their own way. */
export function isSameText(a: string, b: string): boolean {
  const lines = (text: string) => text.replace(/\r\n?/g, '\n')
  return lines(a) === lines(b)
}
