/*
 * Covers the lists of terminals across servers and the names shown while a rename is under way.
 * `createServers` gives a source whose servers can be removed or marked as away, so that the tests
 * see what is remembered between two reads. The rename test holds back the answers and releases
 * them one at a time, to show which of two renames counts.
 */
import { expect, it, vi } from 'vitest'
import { recentTerminals } from './recent-terminals.ts'
import { serverTerminals, type ServerTerminal, type TerminalServers } from './server-terminals.ts'
import { useTerminalRenames } from './terminal-renames.ts'

const terminal = (id: string, fields = {}): ServerTerminal => ({
  id,
  title: id,
  directory: '/',
  running: true,
  ...fields,
})

function createServers() {
  // The entry with an `agent` is left out of the rows, so server "a" counts for one terminal.
  const listed: Record<string, ServerTerminal[]> = {
    a: [terminal('a1', { createdAt: '2027-01-02' }), terminal('agent', { agent: {} })],
    b: [terminal('b1'), terminal('b2', { createdAt: '2027-01-03' })],
  }
  const away = new Set<string>()
  const source: TerminalServers = {
    servers: async () => ({
      online: Object.keys(listed).map((id) => ({ id, name: id })),
      offline: false,
    }),
    terminals: async (id) => listed[id] ?? Promise.reject(new Error('Away')),
    away: (id) => (away.has(id) ? 'Offline' : undefined),
  }
  const ids = async () => (await serverTerminals(source)).rows.map((row) => row.terminal.id)
  return { listed, away, source, ids }
}

it('remembers the terminals of a server that is away, until it is the person’s no more', async () => {
  const { away, ids, listed } = createServers()
  expect(await ids()).toEqual(['a1', 'b1', 'b2'])
  away.add('a')
  // Remembered rows are added after those just read, hence "a1" moves to the end.
  expect(await ids()).toEqual(['b1', 'b2', 'a1'])
  // A server that is neither listed nor away is forgotten at the next read, so being away later
  // brings nothing back.
  delete listed['a']
  away.clear()
  expect(await ids()).toEqual(['b1', 'b2'])
  away.add('a')
  expect(await ids()).toEqual(['b1', 'b2'])
})

it('puts the newest terminals of all computers first, and those without a date last', async () => {
  const { source, away } = createServers()
  // This read fills the memory for this source; without it nothing would be known of "b" once it
  // is away.
  await serverTerminals(source)
  away.add('b')
  const here = {
    id: 'here',
    title: '',
    directory: '/',
    server: { name: 'Here', state: 'available' as const },
  }
  const recent = await recentTerminals(source, async () => [here])
  expect(recent.terminals.map(({ id, server }) => `${id} ${server.state}`)).toEqual([
    'b2 disconnected',
    'a1 available',
    'here available',
    'b1 disconnected',
  ])
  const fail = () => Promise.reject(new Error('Away'))
  // When this device fails, the three rows of the servers are still enough; only when both sides
  // yield nothing is it an error.
  expect((await recentTerminals(source, fail)).terminals).toHaveLength(3)
  const nobody: TerminalServers = { servers: fail, terminals: fail }
  await expect(recentTerminals(nobody, fail)).rejects.toThrow('No terminals could be read.')
})

it('shows a new name at once, and lets only the latest settle the row', async () => {
  const { label, rename } = useTerminalRenames()
  const answers: ((name: string) => void)[] = []
  const send = () => new Promise<string>((answer) => answers.push(answer))
  const apply = vi.fn()
  const renames = ['One', 'Two'].map((name) => rename('row', name, send, apply))
  // The first answer comes after a second rename began, so it neither applies "One" nor ends the
  // display of "Two".
  answers[0]?.('One')
  await renames[0]
  expect([label('row', 'Old'), apply.mock.calls]).toEqual(['Two', []])
  answers[1]?.('Two')
  await renames[1]
  expect([label('row', 'Old'), apply.mock.calls]).toEqual(['Old', [['Two']]])
  // The new name shows before the answer; the failure takes it away and still reaches the caller.
  const failing = rename('row', 'Three', () => Promise.reject(new Error('Away')))
  expect(label('row', 'Old')).toBe('Three')
  await expect(failing).rejects.toThrow('Away')
  expect(label('row', 'Old')).toBe('Old')
})
