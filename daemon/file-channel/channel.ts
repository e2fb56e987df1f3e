/** The files of this computer as the person's other devices ask for them: what is large comes in parts. */

import { fieldsOf, jsonBytes } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import {
  FILE_CHANNEL_LIMITS,
  FILE_CHANNEL_METHODS,
  type RemoteFileSnapshot,
} from '@zarvo/contracts/daemon/content/file-channel'
import { type ChannelMethods, invalidRequest } from '../base/channel-method.ts'
import { StagedAnswers, Uploads } from '../base/transfers.ts'
import type { FileRequest } from './host-module.ts'
import type { FileAnswer } from './index.ts'

/** How much of a search goes over the line. What lies near the top comes first. */
const MOST_FOUND = 20_000
/**
 * Counts JSON bytes plus one for each comma. With paths of 300 letters an entry takes about 316
 * bytes, so this bound cuts near 9,950 entries, long before MOST_FOUND.
 */
const LARGEST_SEARCH = 3 * 1024 * 1024

type Ask = (request: FileRequest) => Promise<FileAnswer>

/**
 * Staged answers and half-sent uploads live in this one call, so all parts of a transfer must go
 * through the same returned table.
 */
export function fileMethods(ask: Ask): ChannelMethods {
  const staged = new StagedAnswers()
  const uploads = new Uploads<string>()
  const { chunk, upload, save, ...plain } = FILE_CHANNEL_METHODS
  const { partUnits, textBytes } = FILE_CHANNEL_LIMITS

  return {
    ...Object.fromEntries(
      Object.values(plain).map((method) => [
        method,
        {
          // Cut before it is staged, so the parts that a device joins still form whole JSON with
          // its truncated mark.
          answer: async (params: unknown, device) =>
            staged.stage(shortened(await ask({ method, params: params ?? {} })), device),
        } satisfies ChannelMethods[string],
      ]),
    ),
    [chunk]: { answer: async (params, device) => staged.read(params, device) },
    [upload]: {
      act(params, device) {
        const { text } = fieldsOf(params)
        if (!hasUnits(text, 1, partUnits)) throw invalidRequest()
        return { received: uploads.add(params, text, textBytes, device) }
      },
    },
    [save]: {
      answer(params, device) {
        const { upload: id, ...target } = fieldsOf(params)
        // A text short enough to come with the request goes on unchanged.
        if (id === undefined) return ask({ method: save, params })
        const source = uploads.take(id, device)?.join('')
        if (source === undefined) throw invalidRequest()
        // Written last, the joined text wins over a source sent beside the upload.
        return ask({ method: save, params: { ...target, source } })
      },
    },
  }
}

function shortened(answer: FileAnswer): FileAnswer {
  if (!('directory' in answer)) return answer
  const entries: RemoteFileSnapshot['entries'] = []
  let bytes = 0
  for (const entry of answer.entries) {
    bytes += jsonBytes(entry) + 1
    // Checked before the push: the entry that would overstep stays out, and exactly 20,000 can
    // remain.
    if (entries.length === MOST_FOUND || bytes > LARGEST_SEARCH) break
    entries.push(entry)
  }
  const isCut = entries.length < answer.entries.length
  return { directory: answer.directory, entries, truncated: answer.truncated || isCut }
}
