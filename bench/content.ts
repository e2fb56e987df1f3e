/**
 * What people wait for when the application asks the service for content: opening a Desk with a
 * hundred folders, each of which is a request of its own, and saving a letter typed in a long page.
 */

import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { DocumentState } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentCommand, ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { ContentService } from '@zarvo/desktop/local-service/content-service'
import { openWindow } from '@zarvo/features/content/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { ServiceCommands } from '@zarvo/service-client/service-commands'
import { applyUpdate, Doc, encodeStateVector, XmlText } from 'yjs'
import { median } from './shared/median.ts'

/**
 * Fills a Desk through the service, with a temporary folder given as its data folder, then times
 * fifteen openings of it, each in a new window, and a hundred saves of one typed letter. Requests
 * go through `ask`, and changes through `save`, which turns a refusal into an error. The Desk has
 * to be filled before it is opened, and preparation stays outside the clock readings. `report`
 * holds each median against its limit, and the folder is removed even when a step throws.
 */
const FOLDERS = 100
const NOTES_IN_EACH = 50
const PARAGRAPHS = 300
const LETTERS = 100

const home = mkdtempSync(join(tmpdir(), 'zarvo-content-'))
/**
 * Our own entry comes after the spread, so the temporary folder wins over a ZARVO_USER_DATA_DIR
 * that the shell has already set.
 */
const commands = new ServiceCommands({
  appRoot: resolve('.'),
  executable: process.execPath,
  environment: { ...process.env, ZARVO_USER_DATA_DIR: home },
})
const service = new ContentService(commands)
/**
 * The cast checks nothing: the caller has to name the answer that belongs to the method it sends.
 */
const ask = async <Answer>(request: ContentRequest) => (await service.request(request)) as Answer

async function save(storeId: string, changes: ContentCommand[]): Promise<void> {
  const operation = { operationId: randomUUID(), storeId, revisions: {}, commands: changes }
  const outcome = await ask<ContentOutcome>({ method: 'apply', operation })
  // A refusal arrives as an ordinary answer. Without this line a refused save would be timed as if
  // it had worked.
  if (outcome.status === 'refused') throw new Error(outcome.error.message)
}

/**
 * The id is made here, so that the caller can go on using the page without reading it from an
 * answer.
 */
const page = (parentId: string, title: string, text = title): ContentCommand => ({
  type: 'create-page',
  id: randomUUID(),
  parentId,
  title,
  document: contentDocument(text),
})

/** Makes a Desk of many folders, and gives its id. */
async function fillDesk(storeId: string): Promise<string> {
  const deskId = randomUUID()
  await save(storeId, [{ type: 'create-work', id: deskId, title: 'Large' }])
  for (let folder = 0; folder < FOLDERS; folder += 1) {
    const id = randomUUID()
    const notes = Array.from({ length: NOTES_IN_EACH }, (_, index) => page(id, `Note ${index}`))
    const title = `Folder ${folder}`
    // A folder and its notes travel as one operation of 51 commands, with the folder ahead of the
    // notes that name it as their parent.
    await save(storeId, [{ type: 'create-folder', id, parentId: deskId, title }, ...notes])
  }
  return deskId
}

/** Opens the Desk in a window that knows nothing of it yet. */
async function timeToOpen(deskId: string): Promise<number> {
  const { navigation, store, close } = openWindow(service, journalInMemory())
  await navigation.initialize()
  const begun = performance.now()
  await navigation.loadWork(deskId)
  const taken = performance.now() - begun
  const listed = store.catalogue(deskId).length
  // Each folder counts with its notes, so 100 * (50 + 1) = 5,100 items must be there. An opening
  // that brought fewer would look fast for the wrong reason.
  if (listed !== FOLDERS * (NOTES_IN_EACH + 1)) throw new Error(`Only ${listed} items came.`)
  close()
  return taken
}

/** Types at the end of a long page, as a window does that has it open. */
async function typeLetters({ storeId, inboxId }: ContentHome): Promise<number[]> {
  const paragraphs = Array.from({ length: PARAGRAPHS }, (_, n) => `Paragraph ${n} has some words.`)
  const long = page(inboxId, 'Long', paragraphs.join('\n'))
  await save(storeId, [long])
  const { id } = long
  const doc = new Doc()
  // The vector of an empty Doc says that nothing is known yet, so what it lacks is the whole page.
  const stateVector = Buffer.from(encodeStateVector(doc)).toString('base64')
  const { state } = await ask<DocumentState>({ method: 'document-state', storeId, id, stateVector })
  applyUpdate(doc, Buffer.from(state, 'base64'))
  // The last entry of the root's delta is the last paragraph, and its `insert` is a shared text
  // that can be typed into.
  const [last] = doc.get('root', XmlText).toDelta().slice(-1)
  let typed = ''
  // Listening starts after the page is loaded, so the loaded state is not caught. Yjs calls this
  // during the insert itself, so `typed` already holds that one letter when the save is built.
  doc.on('update', (update: Uint8Array) => (typed = Buffer.from(update).toString('base64')))

  const times: number[] = []
  for (let letter = 0; letter < LETTERS; letter += 1) {
    last.insert.insert(last.insert.length, 'x')
    const begun = performance.now()
    await save(storeId, [{ type: 'update-document', id, update: typed }])
    times.push(performance.now() - begun)
  }
  return times
}

function report(what: string, times: number[], most: number): void {
  const time = median(times)
  // Only the median decides, and it must be below the limit: exactly 50 ms against 50 is SLOW. The
  // longest time is just printed. A later report that holds does not clear the exit code of an
  // earlier one.
  const holds = time < most
  if (!holds) process.exitCode = 1
  const longest = Math.max(...times).toFixed(1)
  console.log(
    `${holds ? 'ok  ' : 'SLOW'} ${what}: ${time.toFixed(1)} ms, once ${longest} ms (at most ${most})`,
  )
}

try {
  const person = await ask<ContentHome>({ method: 'home' })
  const deskId = await fillDesk(person.storeId)
  const openings: number[] = []
  for (let run = 0; run < 15; run += 1) openings.push(await timeToOpen(deskId))
  report(`opening a Desk of ${FOLDERS} folders`, openings, 500)
  report(`saving a letter among ${PARAGRAPHS} paragraphs`, await typeLetters(person), 50)
} finally {
  await commands.close()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
}
