/** What every composer lets its owner say about mentions, and tells it of them. */
import type { MentionOption, MentionTrigger } from '../mention/index.ts'
import { useMessages } from '../messages/index.ts'
import { documentMessages } from './messages.ts'
import {
  type ConfirmMention,
  type MentionMenuOwner,
  type MentionMenuState,
  useMentionMenu,
} from './use-mention-menu.ts'

export interface MentionProps {
  /** What "@" and "[[" offer; nothing turns them off. */
  mentions?: readonly MentionOption[]
  mentionsLoading?: boolean
  mentionsError?: string
  mentionsLabel?: string
  /** A line below the suggestions. */
  mentionsNotice?: string
  confirmMention?: ConfirmMention
}

type Trigger = MentionTrigger['trigger']

export interface MentionEmit {
  (event: 'mentionOpen', trigger: Trigger): void
  (event: 'mentionQuery', query: string, trigger: Trigger): void
  (event: 'error', message: string): void
}

export function useComposerMentions(
  props: MentionProps,
  emit: MentionEmit,
  owner: Pick<MentionMenuOwner, 'editor' | 'root' | 'enabled' | 'captures' | 'unresolved'>,
): MentionMenuState {
  const texts = useMessages(documentMessages)
  return useMentionMenu({
    ...owner,
    // Read inside a function each time the menu asks, so options that arrive later are seen. A
    // plain value taken here would keep the menu at what the props held during setup.
    mentions: () => props.mentions,
    // An absent flag counts as not loading. After "@" or "[[", a query with a space that no option
    // matches keeps the menu open just while this is true.
    loading: () => props.mentionsLoading ?? false,
    confirm: () => props.confirmMention,
    onOpen: (trigger) => emit('mentionOpen', trigger),
    onQuery: (query, trigger) => emit('mentionQuery', query, trigger),
    // Comes when `confirmMention` answered with a reference of its own and the typed text was
    // gone. After a plain true, a lost place is not reported.
    onLost: (label) => emit('error', texts.value.composer.mentionLost(label)),
  })
}
