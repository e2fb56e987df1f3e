/*
 * Checks where `ContentService` takes the answer to a `tasks` query from: the account, when all
 * Desks are asked for and it gives a usable result in time, or else the service on this device.
 * The scripted service prints one fixed text, so each answer shows its source.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { scriptedService } from '@zarvo/service-client/testing/scripted-service'
import { type AskAccount, ContentService } from './content-service.ts'
import { ServiceCommands } from '@zarvo/service-client/service-commands'

const storeId = crypto.randomUUID()
const window = { from: '2027-01-01T00:00:00Z', to: '2027-02-01T00:00:00Z' }
const tasksOf = (workIds: 'all' | string[]) => ({
  method: 'tasks',
  query: { storeId, workIds, window },
})

function serviceAsking(account: AskAccount) {
  const commands = new ServiceCommands(
    scriptedService(`await request(); process.stdout.write('"from this device"')`),
  )
  onTestFinished(() => commands.close())
  return new ContentService(commands, account)
}

// The second case answers, but with text where an object holding `result` is expected; that counts
// as no answer and leads to the device, as a rejection does.
test.each<[string, AskAccount, string]>([
  [
    'knows',
    async () => ({ sync: { queried: { result: 'from the account' } } }),
    'from the account',
  ],
  ['knows nothing', async () => ({ sync: { queried: 'text' } }), 'from this device'],
  ['fails', () => Promise.reject(new Error('Away.')), 'from this device'],
])('an account that %s is asked about all Desks first', async (_what, account, answer) => {
  const asked = vi.fn(account)
  const service = serviceAsking(asked)
  expect(await service.request(tasksOf('all'))).toBe(answer)
  expect(await service.request(tasksOf([crypto.randomUUID()]))).toBe('from this device')
  // One call for two requests: the query for a single work id went to the device without asking
  // the account.
  expect(asked).toHaveBeenCalledTimes(1)
})

test('an account that does not answer keeps nobody waiting', async () => {
  // Only these two timers are faked; the others keep running as usual for the scripted service.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const answer = serviceAsking(() => new Promise(() => undefined)).request(tasksOf('all'))
  // The clock is moved before the answer is awaited, because the account's promise never settles
  // and the faked timer would not run out by itself. The time limit must therefore be set by the
  // time `request` returns, and be 5000 ms at most.
  vi.advanceTimersByTime(5000)
  expect(await answer).toBe('from this device')
})
