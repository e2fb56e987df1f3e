/*
 * Runs the canvas changes against a content service with its journal in memory, to see that large
 * numbers of cards are written completely. A work, a page and a canvas with 150 cards are saved
 * first, then a window opens on them and copies and removes the cards through its navigation. The
 * numbers are chosen so that the removal needs more than one operation.
 */
import { randomUUID } from 'node:crypto'
import type { CanvasResource } from '@zarvo/content-domain/resources'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { canvasChanges } from './canvas-changes.ts'

test('hundreds of cards are copied and removed at once', async () => {
  const { service, team } = serviceWithWorkspace()
  const [desk, note, id] = Array.from({ length: 3 }, () => randomUUID())
  const cards = Array.from({ length: 150 }, (_, at): ContentCommand => ({
    type: 'add-canvas-card',
    id: id!,
    card: {
      id: randomUUID(),
      target: { storeId: team.identity.storeId, resourceId: note! },
      layout: { x: at * 400, y: 0, width: 300, height: 300 },
    },
  }))
  save(
    team,
    [
      { type: 'create-work', id: desk!, title: 'Garden', teamspace: general },
      {
        type: 'create-page',
        id: note!,
        parentId: desk!,
        title: 'Beds',
        document: contentDocument(),
      },
      { type: 'create-canvas', id: id!, parentId: desk!, title: 'Map', preset: 'blank' },
      ...cards,
    ],
    { viewer: { accountId: ana, deviceId: 'laptop' } },
  )
  const { navigation } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await navigation.loadWork(desk!)
  // Reads the resource anew with each call, so the expectations and the changes see the latest
  // revision.
  const canvas = () => navigation.resource(id!) as CanvasResource
  const changes = canvasChanges(navigation, canvas)

  // The 150 new cards fit into one operation, whose limit is 256.
  await changes.duplicate(canvas().graph.cards)
  expect(canvas().graph.cards).toHaveLength(300)
  // The 300 removals go out as 256 and then 44; the second part has to go over the revision that
  // the first one left, or it would not be saved.
  expect(await changes.remove(canvas().graph.cards)).toBe(true)
  expect(canvas().graph.cards).toHaveLength(0)
})
