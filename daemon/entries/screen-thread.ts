/** The host's thread for the screens of terminals. */

import { parentPort } from 'node:worker_threads'
import { serveScreens } from '../terminals/screen-thread.ts'

if (parentPort) serveScreens(parentPort)
