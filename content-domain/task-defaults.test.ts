/*
 * Pins the ids that defaultTaskSettings derives for the personal key and checks that another key
 * leads to entirely different ones.
 */
import { validateTaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import { expect, test } from 'vitest'
import { defaultTaskSettings, taskDefaultsId } from './task-defaults.ts'

/** Tasks that are saved already name these ids, so they may never change. */
test('the built-in settings have the same ids everywhere', () => {
  const settings = defaultTaskSettings(taskDefaultsId())
  // Each id comes from a fixed prefix, the key and either 'workflow' or the state's category.
  // Editing a category therefore changes an id, while editing a state's name doesn't. Accepting
  // new ids into this snapshot would cut saved tasks off from their states.
  expect(validateTaskSettings(settings)).toMatchInlineSnapshot(`
    {
      "defaultWorkflowId": "946d24ef-538b-481e-bac0-1a74bf3667f0",
      "fields": [],
      "workflows": [
        {
          "id": "946d24ef-538b-481e-bac0-1a74bf3667f0",
          "name": "Default",
          "states": [
            {
              "category": "backlog",
              "id": "5204b58c-c922-47d7-8b0b-f0c76c88becc",
              "name": "Backlog",
            },
            {
              "category": "todo",
              "id": "fe09c083-035c-478c-bf93-5dbe7b02ea39",
              "name": "To do",
            },
            {
              "category": "in-progress",
              "id": "c9461ea2-0c1c-47d7-93cf-f6d39863039d",
              "name": "In progress",
            },
            {
              "category": "done",
              "id": "6bab3359-47c7-48f2-8b38-9b4b54e91896",
              "name": "Done",
            },
            {
              "category": "canceled",
              "id": "09820ac2-f0c3-4fc6-8d88-b862fc369b93",
              "name": "Canceled",
            },
          ],
        },
      ],
    }
  `)
})

test('no two owners share a workflow or a state', () => {
  const ids = [taskDefaultsId(), taskDefaultsId('teamspace__00000000000000000000000000')]
    .flatMap((key) => defaultTaskSettings(key).workflows)
    .flatMap(({ id, states }) => [id, ...states.map((state) => state.id)])
  // One owner has a workflow and five states, so two owners give 2 × (1 + 5) = 12 ids; a single
  // clash would make the set smaller.
  expect(new Set(ids).size).toBe(12)
})
