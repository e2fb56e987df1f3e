/** Finds, starts, reviews or stops the host, as the application asks through the environment. */

import type { Ground } from '../base/ground.ts'
import { answer, checked } from '../base/refusal.ts'
import { openLife, parseAttachMode } from '../life/index.ts'
import { type Command, parseJson } from './command.ts'

/** Always ends with status 0: an answer that refuses is an answer. Standard input is not read. */
export const attach: Command = async ({ ground, print }) => {
  const { environment, log } = ground.surroundings
  const result = await answer(
    () => attachAs(parseJson(environment.ZARVO_HOST_ATTACH ?? '{}'), ground),
    log,
  )
  print(JSON.stringify(result))
  return 0
}

function attachAs(value: unknown, ground: Ground): Promise<unknown> {
  return ground.use(openLife).attach(checked(parseAttachMode, value))
}
