/** This computer's files, as its own windows ask for them. */

import { join } from 'node:path'
import { jsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import type { FileChannelCalls } from '@zarvo/contracts/daemon/content/file-channel'
import { ChildOnDemand, ChildSilent } from '../base/child.ts'
import { commandOf } from '../base/command-of.ts'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { findGit } from '../git/index.ts'
import { openLaunch } from '../launch/index.ts'
import { FileRefusal } from '../files/index.ts'
import { fileMethods } from './channel.ts'
import { type FileAnswer, type FileQuestion, finishSaves, type RefusedFile } from './index.ts'

/**
 * Wider than the question for the worker: places and pins are answered here. The params are
 * checked only where they are used.
 */
export interface FileRequest {
  method: keyof FileChannelCalls
  params: unknown
}

export function filesModule(context: Context): StartModule {
  return () => {
    const { system } = context
    const launch = context.use(openLaunch)
    const worker = new ChildOnDemand(join(system.programs, 'files-worker.js'))
    // Not waited for: a failure is logged and does not keep the module from starting.
    finishSaves(system).catch(system.log.fault)

    // Windows and other devices both end up here.
    async function answer({ method, params }: FileRequest): Promise<FileAnswer> {
      switch (method) {
        case 'files.places':
          return { home: launch.places.home, agents: launch.places.agents }
        case 'files.pinned':
          // No folder was connected to a Desk before, so none is offered as a pin.
          return {}
        case 'files.list':
        case 'files.find':
        case 'files.read':
        case 'files.save': {
          // Only a search needs Git. Where none is found the field is left out, and the search
          // walks the folders itself.
          const git = method === 'files.find' ? await findGit(launch) : undefined
          const question: FileQuestion = { method, params, ...(git && { git }) }
          const found = (await worker.ask(question).catch(away)) as FileAnswer | RefusedFile
          // A refusal crosses from the worker as a plain value with its code, and becomes an error
          // again here.
          if ('refused' in found) throw new FileRefusal(found.refused)
          return found
        }
        // The handler below lets any string through as a method, so unknown names end here.
        default:
          throw new Refusal('The request could not be read.')
      }
    }

    return {
      channel: fileMethods(answer),
      handlers: {
        // Windows get the answer whole, neither staged in parts nor shortened like a search for
        // another device.
        serverFiles: ({ argument }) =>
          answer(
            commandOf<FileRequest>(argument, {
              method: (method) => typeof method === 'string',
              params: jsonObject,
            }),
          ),
      },
      close: () => worker.close(),
    }
  }
}

/** The disk that the folder is on does not answer. */
function away(failure: unknown): never {
  // Only silence becomes a refusal; other failures go on unchanged.
  throw failure instanceof ChildSilent ? new FileRefusal('unavailable') : failure
}
