/**
 * A process that saves as fast as it can, for tests with several of them: it prints the id of each
 * operation once the service has acknowledged it. The last word is how many Desks it makes.
 */

import { randomUUID } from 'node:crypto'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import { Context } from '../base/context.ts'
import { pluginStorage } from '../commands/client-plugins.ts'
import { contentAnswer } from '../commands/content.ts'
import { systemOfProcess } from '../entries/system.ts'

const context = new Context(systemOfProcess())
const { storeId } = contentAnswer({ method: 'home' }, context) as ContentHome

for (let count = Number(process.argv.at(-1)); count > 0; count -= 1) {
  const id = randomUUID()
  const operationId = randomUUID()
  const commands = [{ type: 'create-work', id, title: `Desk ${count}` }]
  const operation = { operationId, storeId, revisions: { [id]: null }, commands }
  const outcome = contentAnswer({ method: 'apply', operation }, context) as ContentOutcome
  if (outcome.status === 'refused') throw new Error(outcome.error.message)
  process.stdout.write(`${operationId}\n`)
  pluginStorage({ method: 'set', owner: '@zarvo/appearance', key: 'last', value: id }, context)
}
context.close()
