/** New cards: with new notes and files, with what Notes & Files holds already, and with files from outside. */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { CanvasPoint, CardLayout } from '@zarvo/contracts/daemon/content/canvas'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { CanvasResource, ContentResource } from '@zarvo/content-domain/resources'
import { changeCard, placeCard, screenToCanvas } from '@zarvo/modules/canvas-core'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { nextTick, type Ref, ref } from 'vue'
import { type ContentNavigation, newContentId } from '../navigation/index.ts'
import { contentTextUpload, contentUpload, fileTitle } from '../uploads/index.ts'
import type { CanvasInteraction } from './canvas-interaction.ts'
import { canvasMessages } from './messages/index.ts'

export const NEW_CARD = { width: 560, height: 420 }
/**
 * The keys also pick the text that a new file starts with, so each needs an entry in the messages
 * under the same name.
 */
const FILES = { markdown: 'md', mermaid: 'mmd', html: 'html' } as const
export type NewContent = 'page' | keyof typeof FILES

/**
 * The canvas and the lock are functions, so each action reads them as they are when it starts.
 */
export interface AddingOptions {
  navigation: ContentNavigation
  canvas: () => CanvasResource
  interaction: CanvasInteraction
  locked: () => boolean
  interact: Ref<boolean>
}

/**
 * The three ways of adding share one course: stop if locked, apply the commands, and only if that
 * succeeded select the new card, wait for it to be drawn and move the view.
 */
export function useAddingCards(options: AddingOptions) {
  const { navigation, canvas, interaction, locked, interact } = options
  const locale = useLocale()
  const texts = useMessages(canvasMessages)
  const uploading = ref(false)

  /** Whose Desk the canvas is, which need not be the one that the person has chosen beside it. */
  const ownDesk = () => navigation.resource(canvas().workId)

  /** At the given place, or where there is room nearest to the middle of the view. */
  function place(at?: CanvasPoint): CardLayout {
    // The card starts at 0 and 0, so moving it by the point puts its upper left corner there.
    if (at) return changeCard({ x: 0, y: 0, ...NEW_CARD }, 'move', at, 1)
    // A surface without a size counts as 800 by 600, whose middle is 400 and 300. If that is also
    // the point on the canvas, the card is wanted at 120 and 90, half its size to the left and up.
    const { width, height } = interaction.size()
    const middle = screenToCanvas(interaction.camera.value, {
      x: (width || 800) / 2,
      y: (height || 600) / 2,
    })
    const preferred = {
      x: Math.round(middle.x - NEW_CARD.width / 2),
      y: Math.round(middle.y - NEW_CARD.height / 2),
      ...NEW_CARD,
    }
    return placeCard(preferred, [...interaction.boxes.value.values()])
  }

  // The store is the canvas's own unless the item brings another, as addExisting does.
  const cardCommand = (
    cardId: string,
    resourceId: string,
    layout: CardLayout,
    storeId = canvas().homeStoreId,
  ): ContentCommand => ({
    type: 'add-canvas-card',
    id: canvas().id,
    card: { id: cardId, target: { storeId, resourceId }, layout },
  })

  async function addNew(kind: NewContent): Promise<void> {
    const desk = ownDesk()
    if (locked() || !desk) return
    const { created } = texts.value
    const id = newContentId()
    const cardId = newContentId()
    const content: ContentCommand =
      kind === 'page'
        ? {
            type: 'create-page',
            id,
            parentId: desk.id,
            title: created.page,
            document: contentDocument(),
          }
        : {
            type: 'create-file',
            id,
            parentId: desk.id,
            title: created.file(FILES[kind]),
            upload: contentTextUpload(
              created[kind],
              kind === 'html' ? 'text/html' : 'text/plain',
              locale.value,
            ),
          }
    // Content and card go in one call, the content first because the card refers to it.
    if (!(await navigation.apply([content, cardCommand(cardId, id, place())]))) return
    interaction.select([cardId])
    // The new content can be written in at once, and the view goes to this card alone.
    interact.value = true
    await nextTick()
    interaction.fit(cardId)
  }

  async function addExisting(item: ContentResource, at?: CanvasPoint): Promise<void> {
    if (locked() || (item.kind !== 'page' && item.kind !== 'file')) return
    const cardId = newContentId()
    const command = cardCommand(cardId, item.id, place(at), item.homeStoreId)
    // The change is tied to the revision of the canvas that the place was worked out for.
    if (!(await navigation.apply([command], { [canvas().id]: canvas().revision }))) return
    interaction.select([cardId])
    await nextTick()
    if (!at) interaction.fit()
  }

  async function upload(file: File | undefined, at?: CanvasPoint): Promise<void> {
    const desk = ownDesk()
    if (!file || locked() || !desk) return
    // Place and revisions are taken before the file is read, which may take a while. The new file
    // has no revision yet, hence null.
    const layout = place(at)
    const id = newContentId()
    const cardId = newContentId()
    const revisions = { [id]: null, [desk.id]: desk.revision, [canvas().id]: canvas().revision }
    uploading.value = true
    try {
      const saved = await navigation.apply(
        [
          {
            type: 'create-file',
            id,
            parentId: desk.id,
            title: fileTitle(file) || texts.value.created.pastedImage,
            upload: await contentUpload(file, locale.value),
          },
          cardCommand(cardId, id, layout),
        ],
        revisions,
      )
      if (!saved) return
      interaction.select([cardId])
      await nextTick()
      // A card put at a chosen point is in view already, so the camera stays.
      if (!at) interaction.fit()
    } catch (failure) {
      // A file that can't be read ends here too, and is shown as an error instead of being thrown
      // to the caller.
      navigation.error = String(failure)
    } finally {
      uploading.value = false
    }
  }

  return { uploading, addNew, addExisting, upload }
}
