/*
 * Checks that edits made at the same time to one page all survive. Four processes hand out the
 * state of the page, each copy gets a word of its own in a separate Yjs document, and four more
 * processes save the updates together. Reading the page afterwards must show the first word and
 * all four additions.
 */
import { randomUUID } from 'node:crypto'
import type { DocumentState } from '@zarvo/content-domain/answers'
import type { ContentHome, PageResource } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { contentDocument, contentDocumentText } from '@zarvo/contracts/daemon/content/rich-document'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { applyUpdate, Doc, encodeStateAsUpdate, XmlText } from 'yjs'
import { buildService, type TestService, testService } from '../test/service.ts'

let service: TestService
beforeAll(async () => {
  await buildService()
  service = testService()
})
afterAll(() => service.remove())

/** Each request is a process of its own, as the application sends it. */
async function ask<Answer>(request: ContentRequest): Promise<Answer> {
  const { status, output, errors } = await service.run('content', JSON.stringify(request))
  // A refused change ends with status 2 and its answer in the output, so it fails the test here
  // instead of passing as an answer.
  if (status !== 0) throw new Error(errors || output)
  return JSON.parse(output) as Answer
}

test('processes that open one page at the same moment merge what is written in each', async () => {
  const { storeId, inboxId } = await ask<ContentHome>({ method: 'home' })
  const id = randomUUID()
  const apply = (command: ContentCommand) =>
    ask({
      method: 'apply',
      operation: { operationId: randomUUID(), storeId, revisions: {}, commands: [command] },
    })
  const document = contentDocument('words')
  await apply({ type: 'create-page', id, parentId: inboxId, title: 'Page', document })

  const states = await Promise.all(
    Array.from({ length: 4 }, () => ask<DocumentState>({ method: 'document-state', storeId, id })),
  )
  await Promise.all(
    states.map(({ state }, index) => {
      const doc = new Doc()
      applyUpdate(doc, Buffer.from(state, 'base64'))
      // The first piece of the root is the paragraph, itself an XmlText, so inserting into it
      // changes `doc`.
      const [paragraph] = doc.get('root', XmlText).toDelta()
      const text: XmlText = paragraph.insert
      text.insert(text.length, ` ${index}`)
      // This is the whole state, not just the new word. Yjs skips what the other side already has,
      // so 'words' is not doubled.
      const update = Buffer.from(encodeStateAsUpdate(doc)).toString('base64')
      return apply({ type: 'update-document', id, update })
    }),
  )
  const page = await ask<PageResource>({
    method: 'read',
    reference: { storeId, resourceId: id },
  })
  const words = contentDocumentText(page.document).split(' ')
  // Yjs settles the order of inserts at one place by client id, which is random for each Doc. The
  // text may read 'words 2 0 3 1', so the words are sorted first, digits before letters.
  expect(words.toSorted()).toEqual(['0', '1', '2', '3', 'words'])
})
