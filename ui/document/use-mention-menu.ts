/** The suggestions beside the caret while somebody types a mention. */
import type { MentionReference } from '@zarvo/contracts/daemon/content/rich-document'
import type { LexicalEditor } from 'lexical'
import {
  computed,
  type ComputedRef,
  nextTick,
  onScopeDispose,
  ref,
  type Ref,
  shallowRef,
  type StyleValue,
  useId,
  watch,
} from 'vue'
import { type MentionOption, type MentionTrigger, rankMentionOptions } from '../mention/index.ts'
import { $completeTyped, $replaceTyped, $typedMention, type TypedMention } from './mention-text.ts'

/**
 * Asked before an option is inserted, so that it can be made or shared first. False inserts nothing,
 * true the option itself, and a reference takes its place.
 */
export type ConfirmMention = (option: MentionOption) => Promise<boolean | MentionReference>

/** All of it is asked for when it is needed. */
export interface MentionMenuOwner {
  editor: () => LexicalEditor | undefined
  root: () => HTMLElement | null
  enabled: () => boolean
  /** Nothing turns "@" and "[[" off. */
  mentions: () => readonly MentionOption[] | undefined
  /** What "#" offers, in the owner's order. Nothing turns it off. */
  captures?: () => readonly MentionOption[] | undefined
  /** The owner is still loading options. */
  loading: () => boolean
  confirm: () => ConfirmMention | undefined
  /** Whether a typed "[[Title]]" that names nothing becomes a mention all the same. */
  unresolved: boolean
  onOpen: (trigger: MentionTrigger['trigger']) => void
  onQuery: (query: string, trigger: MentionTrigger['trigger']) => void
  /** Something was made to be mentioned, and its place in the text was gone by then. */
  onLost: (label: string) => void
}

export interface MentionMenuState {
  /** The list's element id; each option has it followed by "-" and its index. */
  id: string
  mention: Readonly<Ref<TypedMention | undefined>>
  active: Ref<number>
  position: Readonly<Ref<StyleValue>>
  results: ComputedRef<MentionOption[]>
  visible: ComputedRef<boolean>
  /** Tell assistive technology of the list; for the element that is written in. */
  attributes: ComputedRef<Record<`aria-${string}`, string | undefined>>
  /** Looks for a trigger before the caret. Only a title that has just been `written` is resolved. */
  detect: (written?: boolean) => void
  /** `remember` keeps it closed until the person begins another mention. */
  close: (remember?: boolean) => void
  insert: (option: MentionOption) => void
  /** Whether the menu took the key. */
  key: (event: KeyboardEvent) => boolean
}

const MOST_RESULTS = 50

export function useMentionMenu(owner: MentionMenuOwner): MentionMenuState {
  const id = `${useId()}-mentions`
  const mention = shallowRef<TypedMention>()
  const active = ref(0)
  const position = shallowRef<StyleValue>({})
  /** The mention that stays closed. */
  let dismissed: string | undefined

  const results = computed(() => {
    if (!mention.value) return []
    const { query, trigger } = mention.value
    if (trigger === '#') return owner.captures?.()?.slice(0, MOST_RESULTS) ?? []
    return rankMentionOptions(owner.mentions() ?? [], query, MOST_RESULTS)
  })

  const visible = computed(() => {
    if (!mention.value) return false
    if (results.value.length > 0) return true
    // A sentence after the trigger is no query, unless something still answers to it.
    const { query, trigger } = mention.value
    return trigger !== '#' && (!/\s/.test(query) || owner.loading())
  })

  watch(
    () => results.value.length,
    (length) => {
      if (active.value >= length) active.value = 0
    },
  )

  const attributes = computed(() => ({
    'aria-autocomplete': owner.mentions() ? 'list' : undefined,
    'aria-controls': visible.value ? id : undefined,
    'aria-activedescendant': visible.value ? `${id}-${active.value}` : undefined,
  }))

  function detect(written = false): void {
    const editor = owner.editor()
    const captures = owner.captures?.() !== undefined
    // What others write in a text brings up nothing for who is elsewhere.
    const isHere = owner.root()?.contains(document.activeElement)
    if (!editor || !isHere || !owner.enabled() || !(captures || owner.mentions())) return close()
    const typed = editor.getEditorState().read(() => $typedMention(captures))
    if (!typed || !(typed.trigger === '#' || owner.mentions())) {
      dismissed = undefined
      return close()
    }
    if (typed.closed) return written ? resolveTitle(typed) : close()
    if (markOf(typed) === dismissed) return close()
    follow(typed)
  }

  function follow(typed: TypedMention): void {
    const before = mention.value
    const isNew = !before || before.query !== typed.query || before.trigger !== typed.trigger
    if (isNew) active.value = 0
    mention.value = typed
    if (!before) owner.onOpen(typed.trigger)
    if (isNew) owner.onQuery(typed.query, typed.trigger)
    void nextTick(place)
  }

  /** A title between brackets is meant as it stands: it needs no choice. */
  function resolveTitle(typed: TypedMention): void {
    const title = typed.query.trim()
    const named = owner
      .mentions()
      ?.find(
        ({ label, href, disabled, found }) =>
          !disabled && !found && href.startsWith('zarvo:') && isSameTitle(label, title),
      )
    if (named) put(typed, referenceOf(named))
    else if (owner.unresolved) put(typed, { label: title, unresolved: true })
    else dismiss(typed)
  }

  /** Within an update of the editor this runs after it, and the answer says nothing. */
  function put(typed: TypedMention, reference: MentionReference): boolean {
    const editor = owner.editor()
    let isDone = false
    close()
    editor?.update(() => void (isDone = $replaceTyped(typed, reference)), { discrete: true })
    editor?.focus()
    return isDone
  }

  function insert(option: MentionOption): void {
    const typed = mention.value
    if (!typed || option.disabled) return
    const confirm = owner.confirm()
    if (!option.href && option.completion !== undefined) complete(typed, option.completion)
    else if (confirm) void insertConfirmed(typed, option, confirm)
    else put(typed, referenceOf(option))
  }

  async function insertConfirmed(
    typed: TypedMention,
    option: MentionOption,
    confirm: ConfirmMention,
  ): Promise<void> {
    dismiss(typed)
    // Who asks also says what went wrong.
    const answer = await confirm(option).catch(() => false)
    if (answer === true) put(typed, referenceOf(option))
    else if (typeof answer === 'object' && !put(typed, answer)) owner.onLost(answer.label)
  }

  function complete(typed: TypedMention, completion: string): void {
    owner.editor()?.update(() => $completeTyped(typed, completion), { discrete: true })
  }

  function key(event: KeyboardEvent): boolean {
    if (!visible.value || event.altKey || event.ctrlKey || event.metaKey || !take(event))
      return false
    event.preventDefault()
    event.stopPropagation()
    return true
  }

  function take({ key: name, shiftKey }: KeyboardEvent): boolean {
    const count = results.value.length
    const option = results.value[active.value]
    if (name === 'Escape') close(true)
    else if (name === 'ArrowDown' && count > 0) active.value = (active.value + 1) % count
    else if (name === 'ArrowUp' && count > 0) active.value = (active.value + count - 1) % count
    else if ((name === 'Enter' || name === 'Tab') && !shiftKey && option && !option.disabled) {
      if (name === 'Tab' && option.completion !== undefined && mention.value) {
        complete(mention.value, option.completion)
      } else insert(option)
    } else return false
    return true
  }

  function dismiss(typed: TypedMention): void {
    dismissed = markOf(typed)
    close()
  }

  function close(remember = false): void {
    if (remember && mention.value) dismissed = markOf(mention.value)
    mention.value = undefined
  }

  function place(): void {
    const root = owner.root()
    if (visible.value && root) position.value = besideCaret(root)
  }
  watch(visible, (isVisible, _, onCleanup) => {
    if (!isVisible) return
    const shown = new AbortController()
    window.addEventListener('scroll', place, { capture: true, signal: shown.signal })
    window.addEventListener('resize', place, { signal: shown.signal })
    onCleanup(() => shown.abort())
  })
  onScopeDispose(() => close())

  return { id, mention, active, position, results, visible, attributes, detect, close, insert, key }
}

function markOf({ key, start }: TypedMention): string {
  return `${key}:${start}`
}

function isSameTitle(one: string, other: string): boolean {
  return one.trim().toLocaleLowerCase() === other.toLocaleLowerCase()
}

function referenceOf({ href, label, kind }: MentionOption): MentionReference {
  return { href, label, ...(kind && { kind }) }
}

const WINDOW_MARGIN = 8
const CARET_GAP = 6
const WIDTH = 340
const LEAST_HEIGHT = 120

/** Under the caret or, where there is more room, over it. */
function besideCaret(root: HTMLElement): StyleValue {
  const { left, top, bottom } = caretBox(root)
  const below = window.innerHeight - bottom - CARET_GAP
  const above = top - CARET_GAP
  const width = Math.min(WIDTH, window.innerWidth - 2 * WINDOW_MARGIN)
  const furthest = window.innerWidth - width - WINDOW_MARGIN
  return {
    left: `${Math.max(WINDOW_MARGIN, Math.min(left - WINDOW_MARGIN, furthest))}px`,
    maxHeight: `${Math.max(LEAST_HEIGHT, Math.max(above, below) - WINDOW_MARGIN)}px`,
    ...(above > below
      ? { bottom: `${window.innerHeight - top + CARET_GAP}px` }
      : { top: `${bottom + CARET_GAP}px` }),
  }
}

function caretBox(root: HTMLElement): DOMRect {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  const box = range && (Array.from(range.getClientRects()).at(-1) ?? range.getBoundingClientRect())
  return box && (box.width > 0 || box.height > 0) ? box : root.getBoundingClientRect()
}
