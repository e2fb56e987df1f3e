/** The window of someone who has worked with Zarvo for a while: many Desks, and many notes open in tabs. */
import { randomUUID } from 'node:crypto'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { App } from '../../tests/app.ts'
import { signUp } from '../../tests/person.ts'
import { askContent } from '../../tests/service.ts'

const DESKS = 200
export const TABS = 20
export const DESK_ROW = '#project-mainbar [data-work-id]'

const text = Array.from({ length: 60 }, (_, line) => `Line ${line} of what people write down.`)

/** Signs a person up, fills their window, and starts the application anew with it. */
export async function fillWindow(app: App): Promise<void> {
  await signUp(app.page)
  const { storeId } = await askContent<ContentHome>(app.dataFolder, { method: 'home' })
  const apply = (commands: ContentCommand[]) => {
    const operation = { operationId: randomUUID(), storeId, revisions: {}, commands }
    return askContent(app.dataFolder, { method: 'apply', operation })
  }
  const deskId = randomUUID()
  const others = Array.from({ length: DESKS - 1 }, () => randomUUID())
  const notes = Array.from({ length: TABS }, () => randomUUID())
  await apply(
    [deskId, ...others].map((id, place) => ({ type: 'create-work', id, title: `Desk ${place}` })),
  )
  const document = contentDocument(text.join('\n'))
  await apply(
    notes.map((id, place) => {
      return { type: 'create-page', id, parentId: deskId, title: `Note ${place}`, document }
    }),
  )
  // The tabs as the window keeps them from one start to the next.
  const kept = [`zarvo:content-tabs:${storeId}`, JSON.stringify(notes)]
  await app.page.evaluate(`localStorage.setItem(...${JSON.stringify(kept)})`)
  await app.restart()
  await app.page
    .getByRole('tab')
    .nth(TABS - 1)
    .waitFor()
}
