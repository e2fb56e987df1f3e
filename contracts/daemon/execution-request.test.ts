/*
 * Builds execution requests from small valid pieces and passes them through
 * `parseExecutionRequest`, first those that must be accepted, then those that must be refused.
 * `common` feeds both kinds of resource, `chat` lays a chat over the agent, and `put` and `apply`
 * wrap the result into an operation. A refused request stands beside the sentence it must raise,
 * so the order of the parser's checks matters wherever one input breaks two rules.
 */
import { expect, test } from 'vitest'
import { parseExecutionRequest } from './execution-request.ts'

const id = '6f1b9c52-3d4e-4a5b-8c6d-7e8f90a1b2c3'
const at = '2026-05-04T09:00:00.000Z'
const common = { id, environmentId: id, endpointId: id, title: 'Build', directory: '/work' }
const terminal = { ...common, kind: 'terminal' }
/**
 * The parser works the session key out again from `native`, so the two must change together: the
 * space in `a b` stands as `%20` in `sessionId`.
 */
const agent = {
  ...common,
  kind: 'agent',
  native: { provider: 'claude', backendId: 'local', nativeId: 'a b' },
  sessionId: 'agent:claude:local:a%20b',
}
const chat = (more: object) => ({ ...agent, agent: { storeId: id, workId: id, ...more } })
/**
 * Revision 0 is the lowest one accepted; the refused cases pass -1 to step just below it.
 */
const apply = (commands: unknown, revision: unknown = 0) => ({
  method: 'apply-environment',
  operation: { operationId: id, revision, commands },
})
const put = (resource: unknown) => apply([{ type: 'put', resource }])

test('requests that keep every rule come back as equal copies', () => {
  const accepted = [
    { method: 'local' },
    apply([{ type: 'remove', id }]),
    put({ ...terminal, directory: 'C:\\work', runtimeId: id, createdAt: at, profile: 'zsh' }),
    put({ ...terminal, directory: '\\\\host\\share\\work' }),
    put(chat({ main: true })),
    put(chat({ run: { trigger: 'task-due', at, late: true } })),
    put(chat({ thread: { id: 'x', at, from: id, subject: 'Plan' } })),
  ]
  for (const request of accepted) {
    const parsed = parseExecutionRequest(request)
    expect(parsed).toEqual(request)
    // Equality alone would also hold if the parser handed back its own argument; this line demands
    // a separate object.
    expect(parsed).not.toBe(request)
  }
})

test.each([
  [{ method: 'local', more: 1 }, 'Unsupported execution fields.'],
  [{ method: 'start' }, 'Unsupported execution request.'],
  [apply([]), 'Execution changes require a revision and 1–128 commands.'],
  [
    apply(Array(129).fill({ type: 'remove', id })),
    'Execution changes require a revision and 1–128 commands.',
  ],
  [apply([{ type: 'remove', id }], -1), 'Execution changes require a revision and 1–128 commands.'],
  [apply([{ type: 'move', id }]), 'Unsupported execution command.'],
  [put({ ...terminal, directory: 'work/x' }), 'Execution directories must be absolute.'],
  [put({ ...terminal, title: 'x'.repeat(241) }), 'Invalid execution text.'],
  [put({ ...terminal, title: 'two\nlines' }), 'Invalid execution text.'],
  [put({ ...terminal, createdAt: 'soon' }), 'Invalid terminal creation time.'],
  [put({ ...terminal, native: agent.native }), 'Unsupported execution fields.'],
  [put({ ...common, kind: 'folder' }), 'Unsupported execution resource kind.'],
  [
    put({ ...agent, sessionId: 'agent:claude:local:other' }),
    'Native conversation identity does not match its session key.',
  ],
  [put({ ...agent, native: { ...agent.native, provider: 5 } }), 'Invalid agent session reference.'],
  [put(chat({ main: false })), 'Invalid agent chat.'],
  [
    put(chat({ thread: { id: 'x', at }, run: { trigger: 'schedule', at } })),
    'A thread is neither the Main chat nor a run.',
  ],
  [put(chat({ main: true, run: { trigger: 'schedule', at } })), 'A run is not the Main chat.'],
  [put(chat({ run: { trigger: 'noon', at } })), 'Invalid agent run.'],
])('%j is refused', (request, sentence) => {
  // A string given to `toThrow` only has to occur within the message, so a longer message
  // containing the sentence would pass too.
  expect(() => parseExecutionRequest(request)).toThrow(sentence)
})
