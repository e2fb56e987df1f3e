/** Finds, starts, reviews or stops the host, as the application asks through the environment. */

import { DaemonUpdateRequired } from '@zarvo/contracts/daemon/execution-cause'
import type { Context } from '../base/context.ts'
import { answer, checked, forPerson, tellLog } from '../base/refusal.ts'
import { openHostProcess, parseAttachMode } from '../host-process/index.ts'
import { type Command, parseJson } from './command.ts'

/** Always ends with status 0: an answer that refuses is an answer. Standard input is not read. */
export const attach: Command = async ({ context, print }) => {
  const { environment, log } = context.system
  const result = await answer(
    () => attachAs(parseJson(environment.ZARVO_HOST_ATTACH ?? '{}'), context),
    log,
  )
  print(JSON.stringify(result))
  return 0
}

async function attachAs(value: unknown, context: Context): Promise<unknown> {
  const mode = checked(parseAttachMode, value)
  const { folder, log } = context.system
  try {
    return await context.use(openHostProcess).attach(mode)
  } catch (failure) {
    if (mode.mode !== 'attach' || failure instanceof DaemonUpdateRequired) throw failure
    // Windows have nothing else to show without a host.
    throw tellLog(forPerson(failure, log), folder.log)
  }
}
