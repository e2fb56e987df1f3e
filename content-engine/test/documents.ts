import { contentDocument, type RichDocument } from '@zarvo/contracts/daemon/content/rich-document'

/** A document with a text and then a mention of an item, or of whatever else `id` names. */
export function mentioning(id: string, label = 'this', text = 'See '): RichDocument {
  const { root } = JSON.parse(contentDocument(text).editorState)
  root.children[0].children.push({
    type: 'zarvo-mention',
    version: 1,
    text: label,
    reference: { href: `zarvo:${id}`, label },
  })
  return { version: 1, editorState: JSON.stringify({ root }) }
}
