/**
 * The host's second thread, for work on content that may take long: the first one carries keys to
 * terminals and must never wait. Any message ends it.
 */

import { parentPort } from 'node:worker_threads'
import { Ground } from '../base/ground.ts'
import { openStores } from '../stores/index.ts'
import { surroundingsOfProcess } from './surroundings.ts'

const HOUR = 3_600_000

const surroundings = surroundingsOfProcess()
const ground = new Ground(surroundings)

function keepUp() {
  try {
    ground.use(openStores).keepUp()
  } catch (failure) {
    // What could not be done now is done an hour later.
    surroundings.log.fault(failure)
  }
}

keepUp()
const hourly = setInterval(keepUp, HOUR)
parentPort?.once('message', () => {
  clearInterval(hourly)
  ground.close()
})
