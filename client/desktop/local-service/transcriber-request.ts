/** What the page asks of the transcriber. Frames of sound come as typed arrays, never as lists. */
import { jsonObject } from '@zarvo/basics/json'
import { RECORDING_CHANNELS, type RecordingChannel } from '@zarvo/contracts/daemon/shell'

export type TranscriberRequest =
  | { type: 'prepare'; download: boolean }
  | { type: 'start' | 'stop'; id: string }
  | { type: 'audio'; id: string; channel: RecordingChannel; samples: Float32Array }

const MOST_SAMPLES = 16_000

/** Reads a request; fields that its type does not have are left out. */
export function parseTranscriberRequest(value: unknown): TranscriberRequest {
  if (!jsonObject(value) || typeof value.type !== 'string') {
    throw new Error('Invalid transcriber request.')
  }
  const { type, id } = value
  if (type === 'prepare') return { type, download: value.download === true }
  if (typeof id !== 'string' || !/^[a-zA-Z0-9_-]{1,64}$/.test(id)) {
    throw new Error('Invalid recording.')
  }
  if (type === 'start' || type === 'stop') return { type, id }
  if (type !== 'audio') throw new Error('Unknown transcriber request.')

  const channel = RECORDING_CHANNELS.find((known) => known === value.channel)
  if (!channel) throw new Error('Invalid audio channel.')
  const { samples } = value
  if (!(samples instanceof Float32Array) || samples.length > MOST_SAMPLES) {
    throw new Error('Invalid audio frame.')
  }
  return { type, id, channel, samples }
}
