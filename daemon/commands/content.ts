/**
 * Answers one content request with the content protocol's own answer, in no envelope. A change that
 * is not saved is answered too, whatever the reason: the window keeps a change that got no answer
 * and sends it again for ever.
 */

import { jsonObject } from '@zarvo/basics/json'
import type { ContentOutcome, ContentRefusalCode } from '@zarvo/contracts/daemon/content/operation'
import { parseContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { Context } from '../base/context.ts'
import { checked, forPerson } from '../base/refusal.ts'
import { openStores } from '../stores/index.ts'
import { type Command, parseJson } from './command.ts'

export function contentAnswer(value: unknown, context: Context): unknown {
  const applies = jsonObject(value) && value.method === 'apply'
  // A change that is not understood never will be; one that failed here may pass another time.
  let code: ContentRefusalCode = 'invalid'
  try {
    const request = checked(parseContentRequest, value)
    code = 'busy'
    return context.use(openStores).request(request)
  } catch (failure) {
    if (!applies) throw failure
    return refused(code, forPerson(failure, context.system.log).message)
  }
}

function refused(code: ContentRefusalCode, message: string): ContentOutcome {
  return { status: 'refused', error: { code, message } }
}

export const content: Command = async ({ context, input, print }) => {
  const answer = contentAnswer(parseJson(await input()), context)
  print(JSON.stringify(answer ?? null))
  return jsonObject(answer) && answer.status === 'refused' ? 2 : 0
}
