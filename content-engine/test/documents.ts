import { TEXT_ROOT } from '@zarvo/content-domain/shared-text'
import { contentDocument, type RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { Doc, encodeStateAsUpdate, Map as SharedMap, XmlText } from 'yjs'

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

/** The update of a shared document by somebody who wrote a line, in a page as well as in a text. */
export function typedElsewhere(clientId: number, line: string): string {
  const doc = new Doc()
  doc.clientID = clientId
  const paragraph = new XmlText()
  doc.get('root', XmlText).insertEmbed(0, paragraph)
  paragraph.setAttribute('__type', 'paragraph')
  paragraph.insertEmbed(0, new SharedMap([['__type', 'text']]))
  paragraph.insert(1, line)
  doc.getText(TEXT_ROOT).insert(0, `${line}\n`)
  return Buffer.from(encodeStateAsUpdate(doc)).toString('base64')
}
