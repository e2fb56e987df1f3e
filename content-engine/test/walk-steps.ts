/**
 * The steps that the random walk can take: each names commands that may or may not fit the store as
 * it is. A family of commands adds its own here.
 */

import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'

export interface Chance {
  /** A whole number below `limit`. */
  below(limit: number): number
  pick<Value>(values: readonly Value[]): Value
  /** A new id, which takes part in later steps. */
  newId(): string
  /** The id of any item there ever was, of these kinds only when some are named. */
  anyId(...kinds: string[]): string
  words(): string
}

type Step = (chance: Chance, storeId: string) => ContentCommand[]

const container = (chance: Chance) => chance.anyId('work', 'folder')

export const WALK_STEPS: readonly Step[] = [
  // Desks
  (chance) => [{ type: 'create-work', id: chance.newId(), title: chance.words() }],
  (chance) => [{ type: 'create-work', id: chance.newId(), title: 'Base', container: 'base' }],
  (chance) => [{ type: 'archive-work', id: chance.anyId('work') }],
  (chance) => [{ type: 'delete-work', id: chance.anyId('work') }],
  (chance) => [{ type: 'restore-work', id: chance.anyId() }],
  (chance) => [
    { type: 'set-overview', id: chance.anyId('work'), overview: contentDocument(chance.words()) },
  ],
  (chance) => [{ type: 'set-work-agent', id: chance.anyId('work'), agent: { server: 'here' } }],

  // Folders, notes and files
  (chance) => [
    {
      type: 'create-folder',
      id: chance.newId(),
      parentId: container(chance),
      title: chance.words(),
    },
  ],
  (chance) => {
    const parentId = chance.newId()
    const document = contentDocument(chance.words())
    const note = { type: 'create-page', parentId, title: chance.words(), document } as const
    return [
      { type: 'create-folder', id: parentId, parentId: container(chance), title: 'Made at once' },
      { ...note, id: chance.newId() },
      { ...note, id: chance.newId() },
    ]
  },
  (chance) => [
    {
      type: 'set-page',
      id: chance.anyId('page', 'folder'),
      document: contentDocument(chance.words()),
    },
  ],
  (chance) => {
    const upload = { mediaType: 'text/plain', base64: btoa(chance.words()) }
    return [
      {
        type: 'create-file',
        id: chance.newId(),
        parentId: container(chance),
        title: 'a.txt',
        upload,
      },
      { type: 'replace-file', id: chance.anyId('file'), upload },
    ]
  },

  // Anything
  (chance) => [{ type: 'rename', id: chance.anyId(), title: chance.words() }],
  (chance) => [{ type: 'set-icon', id: chance.anyId(), icon: { name: 'star' } }],
  (chance) => [{ type: 'delete', id: chance.anyId() }],
  (chance, storeId) => [
    { type: 'move', id: chance.anyId(), destination: { storeId, resourceId: container(chance) } },
  ],

  // Links, shortcuts and views
  (chance) => [
    {
      type: 'create-web-link',
      id: chance.newId(),
      parentId: container(chance),
      title: 'Link',
      url: 'https://a.example/',
    },
  ],
  (chance) => [
    {
      type: 'set-web-link',
      id: chance.anyId('web-link'),
      url: `https://${chance.below(99)}.example/`,
    },
  ],
  (chance, storeId) => [
    {
      type: 'create-shortcut',
      id: chance.newId(),
      parentId: container(chance),
      target: { storeId, resourceId: chance.anyId() },
    },
  ],
  (chance) => [
    {
      type: 'create-work-view',
      id: chance.newId(),
      parentId: container(chance),
      title: 'View',
      source: 'records',
      view: { layout: 'list', sort: 'created' },
    },
  ],

  // Canvases
  (chance, storeId) => {
    const id = chance.newId()
    const layout = { x: chance.below(500), y: 0, width: 300, height: 300 }
    const [from, to] = [chance.newId(), chance.newId()]
    const target = { storeId, resourceId: chance.anyId() }
    return [
      {
        type: 'create-canvas',
        id,
        parentId: chance.anyId('work'),
        title: 'Canvas',
        preset: 'blank',
      },
      { type: 'add-canvas-card', id, card: { id: from, target, layout } },
      { type: 'add-canvas-card', id, card: { id: to, target, layout } },
      {
        type: 'add-canvas-connection',
        id,
        connection: { id: chance.newId(), from, to, label: chance.words() },
      },
      ...(chance.below(2) === 0 ? [{ type: 'remove-canvas-card', id, cardId: to } as const] : []),
    ]
  },
]
