/** Writes speech into a document while it is still being understood. */
import {
  $addUpdateTag,
  $createTextNode,
  $getNodeByKey,
  $insertNodes,
  $isElementNode,
  $isTextNode,
  HISTORY_MERGE_TAG,
  type NodeKey,
  type RangeSelection,
  SKIP_DOM_SELECTION_TAG,
} from 'lexical'
import { $placeForText } from './mentions.ts'

export interface Dictation {
  /** What has been understood so far, in place of what was understood before. */
  update: (text: string) => void
  /** What stands there now stays. */
  end: () => void
}

/** Words that may still change look like it. */
const INTERIM_STYLE = '--zarvo-dictating: 1'

/** `change` runs a change of the document; words are only written while `isWritable` holds. */
export function startDictation(
  change: (edit: () => void) => void,
  isWritable: () => boolean,
): Dictation {
  let key: NodeKey | undefined
  let prefix = ''

  function $write(text: string): void {
    const node = key === undefined ? null : $getNodeByKey(key)
    if ($isTextNode(node)) {
      node.setTextContent(prefix + text).select()
      return
    }
    const selection = $placeForText()
    prefix = /\S$/.test($textBefore(selection)) ? ' ' : ''
    const words = $createTextNode(prefix + text).setStyle(INTERIM_STYLE)
    $insertNodes([words])
    words.select()
    key = words.getKey()
  }

  return {
    update(text) {
      const spoken = text.trim()
      if (spoken && isWritable()) change(() => $write(spoken))
    },
    end() {
      const ended = key
      key = undefined
      if (ended === undefined) return
      change(() => {
        $addUpdateTag(HISTORY_MERGE_TAG)
        $addUpdateTag(SKIP_DOM_SELECTION_TAG)
        const node = $getNodeByKey(ended)
        if ($isTextNode(node)) node.setStyle('')
      })
    },
  }
}

function $textBefore({ anchor }: RangeSelection): string {
  const node = anchor.getNode()
  if ($isTextNode(node)) {
    const text = node.getTextContent().slice(0, anchor.offset)
    return text || (node.getPreviousSibling()?.getTextContent() ?? '')
  }
  return $isElementNode(node)
    ? (node.getChildAtIndex(anchor.offset - 1)?.getTextContent() ?? '')
    : ''
}
