/**
 * The real host with a stand-in for folders, terminals and agents, for tests of its clients. A
 * folder's session is whatever its file `generation` says, so a test can change it.
 */

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { digestOf } from '@zarvo/basics/node/digest'
import { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { systemOfProcess } from '../entries/system.ts'
import { runHost } from '../host-process/index.ts'
import { openHost } from '../host/index.ts'
import { standInSession } from './stand-in-session.ts'

/**
 * The id follows from the name alone, so a folder keeps it when its generation changes.
 */
const sessionOf = (name: string, generation: string) => ({
  daemonFolderId: digestOf(name),
  generation,
})
/**
 * It is made once, so the environment's session stays the same for as long as this process runs.
 */
const environmentGeneration = crypto.randomUUID()

const standIn: StartModule = (listeners) => ({
  runtimes: {
    // The file is read at each opening, so a new text counts from the next one on. Without the
    // file, the opening fails.
    open: async (project) => ({
      project,
      workspace: sessionOf(project, readFileSync(join(project, 'generation'), 'utf8')),
    }),
    environment: async () => ({
      project: '/',
      workspace: sessionOf('environment', environmentGeneration),
      environment: true,
    }),
  },
  handlers: {
    session: ({ target }) => standInSession(target),
    // It gives back what arrived, so that a test can compare it with what was sent.
    codeIntelligence: ({ argument, target }) => [target.project, argument],
    // A minute leaves a test time to act while the call is still under way.
    workAgent: () => pause(60_000),
    switchBranch: () => pause(60_000),
    terminalSubscribe: () => null,
    // What is written comes back as output, addressed to the client that wrote it.
    terminalWrite({ argument, client }) {
      listeners.tell({ type: 'terminal', event: { type: 'data', ...Object(argument) } }, { client })
    },
    agentConnections: ({ argument }) => argument,
  },
})

const context = new Context(systemOfProcess())
const { folder, log } = context.system
const options = { modules: [standIn], log, logFolder: folder.log }
void runHost(context, (identity) => openHost({ ...identity, ...options }))
