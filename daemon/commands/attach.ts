/** Finds, starts, reviews or stops the host, as the application asks through the environment. */

import type { Context } from '../base/context.ts'
import { answer, checked } from '../base/refusal.ts'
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

function attachAs(value: unknown, context: Context): Promise<unknown> {
  return context.use(openHostProcess).attach(checked(parseAttachMode, value))
}
