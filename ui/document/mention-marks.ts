/** Puts on every mention the icon of what it names. `mentions.css` draws the marks that are set here. */
import { $isMentionNode, MentionNode } from '@zarvo/content-domain/mention-node'
import type { MentionReference } from '@zarvo/contracts/daemon/content/rich-document'
import { $getNodeByKey, type LexicalEditor, mergeRegister, type NodeKey } from 'lexical'
import type { PickedIconGlyph } from '../icons/index.ts'
import type { FileIconSource, MentionKindSource } from '../mention/index.ts'

/** The drawing of a mention whose thing has no picture of its own, by the thing's kind. */
const MENTION_GLYPHS: Readonly<Record<string, string>> = {
  task: 'task',
  'calendar-event': 'event',
  page: 'page',
  overview: 'page',
  work: 'page',
  folder: 'folder',
  directory: 'folder',
  root: 'folder',
  file: 'file',
  'web-link': 'web-link',
}

const FILE_LABEL = /\.[^./\s]{1,16}$/
const EMOJI_LENGTH = 16

/**
 * Keeps the marks of an editor's mentions current. They follow each mention as it changes; when a
 * source has news, all of them are marked again from what is remembered of them.
 */
export function decorateMentions(
  editor: LexicalEditor,
  fileIcons?: FileIconSource,
  mentionKinds?: Partial<MentionKindSource>,
): () => void {
  const references = new Map<NodeKey, MentionReference>()

  function mark(reference: MentionReference, key: NodeKey): void {
    const element = editor.getElementByKey(key)
    if (element) setMarks(element, marksOf(reference, fileIcons, mentionKinds))
  }
  const markAll = () => references.forEach(mark)

  return mergeRegister(
    editor.registerMutationListener(MentionNode, (mutations) => {
      editor.getEditorState().read(() => {
        for (const [key, mutation] of mutations) {
          const node = mutation === 'destroyed' ? null : $getNodeByKey(key)
          if ($isMentionNode(node)) {
            references.set(key, node.reference)
            mark(node.reference, key)
          } else references.delete(key)
        }
      })
    }),
    fileIcons?.onChange(markAll) ?? (() => {}),
    mentionKinds?.onChange?.(markAll) ?? (() => {}),
    () => references.clear(),
  )
}

/** At most one of the pictures is present. */
interface Marks {
  glyph?: string
  tint?: string
  emoji?: string
  image?: string
  kindGlyph?: string
}

/** What a person picked comes first, then the thing's own image, then the drawing of its kind. */
function marksOf(
  { href, label, kind: givenKind }: MentionReference,
  fileIcons: FileIconSource | undefined,
  mentionKinds: Partial<MentionKindSource> | undefined,
): Marks {
  if (href === undefined) return {}
  const kind = givenKind ?? mentionKinds?.get?.(href)
  const isFile = kind === 'file' || (kind === undefined && FILE_LABEL.test(label))

  if (!isFile && kind !== 'web-link') {
    const picked = pickedMarks(mentionKinds?.picked?.(href))
    if (picked) return picked
  }
  const image =
    kind === 'web-link'
      ? mentionKinds?.image?.(href)
      : isFile
        ? fileImage(fileIcons?.get(label), kind === 'file')
        : undefined
  if (image) return { image }
  return kind !== undefined && Object.hasOwn(MENTION_GLYPHS, kind)
    ? { kindGlyph: MENTION_GLYPHS[kind] }
    : {}
}

/** A text that only looks like a file's name gets no icon that any file would have. */
function fileImage(icon: ReturnType<FileIconSource['get']> | undefined, isSurelyFile: boolean) {
  return icon && (isSurelyFile || icon.known) ? icon.src : undefined
}

/** Nothing that could end the address or the name it is written into reaches the styles. */
function pickedMarks(picked: PickedIconGlyph | undefined): Marks | undefined {
  const { glyph, color, emoji } = picked ?? {}
  const isDrawing = glyph?.startsWith('data:image/svg+xml,') && !/["\\]/.test(glyph)
  if (isDrawing && (color === undefined || /^[a-z]+$/.test(color))) return { glyph, tint: color }
  return emoji && emoji.length <= EMOJI_LENGTH ? { emoji } : undefined
}

function setMarks(element: HTMLElement, marks: Marks): void {
  const { glyph, tint, emoji, image, kindGlyph } = marks
  setAttribute(element, 'data-mention-picked', glyph && '')
  setAttribute(element, 'data-mention-emoji', emoji)
  setAttribute(element, 'data-mention-icon', image && '')
  setAttribute(element, 'data-mention-glyph', kindGlyph)
  setVariable(element, '--mention-glyph', glyph && `url("${glyph}")`)
  setVariable(element, '--mention-tint', tint && `var(--ed-content-${tint})`)
  setVariable(element, '--mention-icon', image && `url("${addressInQuotes(image)}")`)
}

function addressInQuotes(address: string): string {
  return address.replace(/["\\\n]/g, encodeURIComponent)
}

function setAttribute(element: HTMLElement, name: string, value: string | undefined): void {
  if (value === undefined) element.removeAttribute(name)
  else element.setAttribute(name, value)
}

function setVariable(element: HTMLElement, name: string, value: string | undefined): void {
  if (value === undefined) element.style.removeProperty(name)
  else element.style.setProperty(name, value)
}
