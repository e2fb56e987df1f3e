/** The host's thread for what programs print in floods. */

import { parentPort } from 'node:worker_threads'
import { serveReading } from '../launch/reading-thread.ts'

if (parentPort) serveReading(parentPort)
