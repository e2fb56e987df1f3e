/** The classes that a document's elements carry; `document.css` draws them. */
import type { EditorThemeClasses } from 'lexical'

/**
 * Lexical puts these classes on the elements it renders, so a name changed here has to change in
 * the stylesheet too. Headings from h4 to h6 share the class of h3: they look alike, while each
 * node keeps its own level. Text that is both underlined and struck through gets the combined
 * entry in place of the two single ones, which is why that entry names both classes, separated by
 * a space.
 */
export const documentLook: EditorThemeClasses = {
  paragraph: 'zarvo-document-paragraph',
  heading: {
    h1: 'zarvo-document-h1',
    h2: 'zarvo-document-h2',
    h3: 'zarvo-document-h3',
    h4: 'zarvo-document-h3',
    h5: 'zarvo-document-h3',
    h6: 'zarvo-document-h3',
  },
  quote: 'zarvo-document-quote',
  list: {
    ul: 'zarvo-document-bullets',
    ol: 'zarvo-document-numbers',
    checklist: 'zarvo-document-tasks',
    listitem: 'zarvo-document-list-item',
    nested: { listitem: 'zarvo-document-nested-item' },
    listitemChecked: 'zarvo-task-checked',
    listitemUnchecked: 'zarvo-task-unchecked',
  },
  text: {
    bold: 'zarvo-document-bold',
    italic: 'zarvo-document-italic',
    underline: 'zarvo-document-underline',
    strikethrough: 'zarvo-document-strikethrough',
    underlineStrikethrough: 'zarvo-document-underline zarvo-document-strikethrough',
    code: 'zarvo-document-inline-code',
  },
  link: 'zarvo-document-link',
  code: 'zarvo-document-code',
  table: 'zarvo-document-table',
  tableScrollableWrapper: 'zarvo-document-table-scroll',
  tableCell: 'zarvo-document-cell',
  tableCellHeader: 'zarvo-document-cell-header',
  tableCellSelected: 'zarvo-document-cell-selected',
  tableSelection: 'zarvo-document-table-selection',
  blockCursor: 'zarvo-document-block-cursor',
  collaboration: {
    cursor: 'zarvo-document-cursor',
    cursorName: 'zarvo-document-cursor-name',
    selection: 'zarvo-document-cursor-selection',
  },
}
