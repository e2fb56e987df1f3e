/*
 * Checks small rules of the terminal and agent contracts without a running service. A fake
 * transport records what terminalCommands sends, and the helpers for names, folders and ids are
 * called directly.
 */
import { expect, it } from 'vitest'
import { terminalName } from './content/terminal-channel.ts'
import { agentWriteId, agentsFolder } from './execution-identity.ts'
import { terminalCommands } from './terminals.ts'

it('sends each command with the fields of its subscription', async () => {
  const sent: unknown[] = []
  const commands = terminalCommands(async (method, argument) => {
    sent.push([method, argument])
    return { ok: true, value: null }
  })
  // The stale lease shows that the leaseId argument wins over one already in the request, which
  // holds while the request is spread first.
  const request = { id: 'terminal', subscriptionId: 'view', leaseId: 'stale' }
  await commands.list()
  await commands.renew(request, 'lease')
  await commands.resize(request, 'lease', 80, 24)
  await commands.terminate('terminal')
  expect(sent).toEqual([
    ['terminalList', null],
    ['terminalRenew', { ...request, leaseId: 'lease' }],
    ['terminalResize', { ...request, leaseId: 'lease', cols: 80, rows: 24 }],
    ['terminalTerminate', { id: 'terminal' }],
  ])
})

it('stores a name without white space around it, however it was cut', () => {
  expect(terminalName('  build \n')).toBe('build')
  // Cutting to 80 keeps 70 letters and ten spaces, so white space must also be trimmed after the
  // cut.
  expect(terminalName(`${'a'.repeat(70)}${' '.repeat(20)}b`)).toBe('a'.repeat(70))
  expect(terminalName('a'.repeat(100))).toHaveLength(80)
  expect(terminalName('   ')).toBe('')
})

it.each([
  ['/home/me/', '/home/me/agents'],
  ['/', '/agents'],
  ['C:\\', 'C:\\agents'],
  ['\\\\server\\share', '\\\\server\\share\\agents'],
])('keeps the agents of %s in %s', (root, folder) => expect(agentsFolder(root)).toBe(folder))

it('names writing runs by 32 lowercase digits', () => {
  expect(agentWriteId('0a'.repeat(16))).toBe(true)
  // Uppercase, one digit short, one too many, and no string.
  expect(['0A'.repeat(16), 'a'.repeat(31), 'a'.repeat(33), null].some(agentWriteId)).toBe(false)
})
