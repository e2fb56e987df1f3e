/**
 * Links from a document's text and title to other content: what they offer, where they lead, and the
 * note that a link names before there is one.
 */
import { contentDocument, contentLinkTarget } from '@zarvo/contracts/daemon'
import { errorMessage } from '@zarvo/modules/errors'
import { type ConfirmMention, type MentionClick, useMentionSearch } from '@zarvo/ui/document'
import { mentionResourceOptions } from '@zarvo/ui/mention'
import { useMessages } from '@zarvo/ui/messages'
import { computed, type Ref, shallowRef } from 'vue'
import { useMentionOptions } from '../mentions/index.ts'
import { contentEditorMessages } from '../messages/editors/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useWorkContent } from '../work-content/index.ts'
import type { DocumentResource } from './use-content-document.ts'

export interface DocumentLinksOptions {
  navigation: ContentNavigation
  resource: () => DocumentResource
  /** Links can be changed now. */
  editable: () => boolean
  /** Saves what waits as a whole draft; false when that stays. */
  settle: () => Promise<boolean>
  /** Points an unresolved link of the text at an item; false when the link is gone. */
  resolve: (
    key: MentionClick['key'],
    reference: { href: string; label: string; kind: string },
  ) => boolean
}

export function useDocumentLinks({
  navigation,
  resource,
  editable,
  settle,
  resolve,
}: DocumentLinksOptions) {
  const texts = useMessages(contentEditorMessages)
  const content = useWorkContent()
  const { mentions, loading, error, load } = useMentionOptions(() => resource().workId)
  const found = useMentionSearch(async (query) => {
    const { workId } = resource()
    if (!content || !workId) return { options: [] }
    const { targets, notices } = await content.search(workId, query)
    return { options: mentionResourceOptions(targets), notices }
  })
  /** The unresolved link that a note is being made for. */
  const unresolved: Ref<{ key: string; title: string } | undefined> = shallowRef()

  return {
    /** Everything but the document itself; an Overview can link to itself from its title. */
    mentions: computed(() => {
      const own = resource()
      const isOwn = ({ href }: { href: string }) => contentLinkTarget(href) === own.id
      const others =
        own.kind === 'work' ? mentions.value : mentions.value?.filter((option) => !isOwn(option))
      return others && [...others, ...found.options.value]
    }),
    loading,
    error,
    /** Why plugins found nothing. */
    notice: found.notice,
    load(): Promise<void> {
      found.reset()
      return load()
    },
    /** Plugins look for what is typed, outside of the application too. */
    search: found.query,
    /** What a plugin found is kept in the Desk before it is mentioned. */
    confirm: (async (option) => {
      if (!option.found) return true
      const linked = await content?.link(contentLinkTarget(option.href) ?? '')
      if (!linked) return false
      return { href: `zarvo:${linked.id}`, label: linked.title, kind: option.kind ?? 'record' }
    }) satisfies ConfirmMention,
    unresolved,

    open({ key, reference: { href, label } }: MentionClick): void {
      if (href === undefined) {
        if (editable()) unresolved.value = { key, title: label }
        return
      }
      const id = contentLinkTarget(href)
      if (!id || !content) return
      content.open(id).catch((failure: unknown) => (navigation.error = errorMessage(failure)))
    },

    /** Makes the note beside this one, or in this folder or Desk, and points the link at it. */
    async createLinked(): Promise<void> {
      const link = unresolved.value
      const own = resource()
      const place = own.kind === 'page' ? navigation.resource(own.parentId ?? '') : own
      if (!link || !place || !editable() || !(await settle())) return
      const id = crypto.randomUUID()
      const { title } = link
      const document = contentDocument()
      const command = { type: 'create-page', id, parentId: place.id, title, document } as const
      // What could not be saved yet is tried again, and shows until then: asking twice would make two.
      const isMade = (await navigation.apply([command])) || navigation.resource(id) !== undefined
      if (!isMade) return
      if (!resolve(link.key, { href: `zarvo:${id}`, label: title, kind: 'page' })) {
        navigation.error = texts.value.document.linkChanged(title)
      }
      unresolved.value = undefined
    },
  }
}
