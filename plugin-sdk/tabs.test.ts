/*
 * Pins down the texts that tabs and drags carry between views: panel names, conversation keys, an
 * agent's look and a dragged task. Panel names are built and parsed again, while the other readers
 * get handwritten state or JSON. Malformed input must come back as null or undefined rather than
 * throw. The task tests share one valid task and vary it.
 */
import { expect, test } from 'vitest'
import { agentConversationAgent, agentConversationKey } from './conversations.ts'
import { pluginPanelId, pluginPanelRef } from './panels.ts'
import { parseTaskDrag } from './task-drag.ts'

test('a panel’s name is read back as what it was made of, and nothing else is one', () => {
  expect(pluginPanelRef(pluginPanelId('acme.notes', 'board'))).toEqual({
    pluginId: 'acme.notes',
    viewId: 'board',
  })
  // An empty key is falsy, so pluginPanelId adds no fourth piece and the view's own tab is read
  // back.
  expect(pluginPanelRef(pluginPanelId('acme.notes', 'board', ''))).not.toHaveProperty('key')
  expect(pluginPanelRef(pluginPanelId('acme.notes', 'board', 'Week_2'))?.key).toBe('Week_2')
  // The name ending in a colon differs from one without a key: its fourth piece is an empty text,
  // not undefined, and a key needs at least one character.
  for (const id of [
    'plugin:Acme.notes:board',
    'plugin:acme:board',
    'plugin:acme.notes:board:a:b',
    'plugin:acme.notes:board:a b',
    'plugin:acme.notes:board:',
    'view:acme.notes:board',
    'home',
  ]) {
    expect(pluginPanelRef(id), id).toBeNull()
  }
})

test('a conversation’s tab has one key, which fits a panel’s name', () => {
  // The literal fixes the exact key, and the swapped ids show that their order counts.
  expect(agentConversationKey({ workId: 'a', sessionId: 'b' })).toBe('session-1q9hvigsx2lpm')
  expect(agentConversationKey({ workId: 'b', sessionId: 'a' })).not.toBe('session-1q9hvigsx2lpm')
})

test('an agent’s look is taken as far as it is one', () => {
  const agent = { workId: 'desk', color: 'red', shape: 'cat', finish: 'glass', more: 1 }
  expect(agentConversationAgent({ agent })).toEqual({ workId: 'desk', color: 'red', shape: 'puff' })
  for (const state of [null, { agent: [] }, { agent: { workId: '' } }]) {
    expect(agentConversationAgent(state)).toBeUndefined()
  }
})

const ID = '0a8f4a1e-27f5-4f07-9f4e-3d0e8d6b3b11'
const task = { taskId: ID, workId: ID, title: '', category: 'todo', revision: null }
const occurrence = { seriesId: ID, segmentId: 'a', slot: '2027-01-01', templateId: 'b' }

test('a dragged task is read without what does not belong to it', () => {
  const payload = { ...task, occurrence: { ...occurrence, extra: 1 }, extra: 1 }
  expect(parseTaskDrag(JSON.stringify(payload))).toEqual({ ...task, occurrence })
})

// Each change spoils one field of a valid task. JSON.stringify drops an undefined revision, so
// that case tests a missing field, and 241 characters is one above the title's limit.
test.each([
  '',
  '[]',
  ...[
    { taskId: ID.toUpperCase() },
    { category: 'blocked' },
    { revision: 0 },
    { revision: undefined },
    { title: 'a'.repeat(241) },
    { occurrence: null },
    { occurrence: { ...occurrence, slot: 1 } },
  ].map((change) => JSON.stringify({ ...task, ...change })),
])('%s is no dragged task', (payload) => {
  expect(parseTaskDrag(payload)).toBeUndefined()
})
