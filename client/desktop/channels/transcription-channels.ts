/** Recordings of the page on their way to the transcriber. */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { TranscriberProcess } from '../local-service/transcriber-process.ts'
import { parseTranscriberRequest } from '../local-service/transcriber-request.ts'
import type { Channels } from './channels.ts'

export function installTranscriptionChannels(
  channels: Channels,
  transcriber: TranscriberProcess,
): void {
  const { prepare, start, stop, audio } = SHELL_IPC.transcription
  const ask = async (request: object) => {
    await transcriber.request(parseTranscriberRequest(request))
    return null
  }
  const refusal = 'Untrusted transcription request.'
  channels.answer(prepare, refusal, (_asker, download) => ask({ type: 'prepare', download }))
  channels.answer(start, refusal, (_asker, id) => ask({ type: 'start', id }))
  channels.answer(stop, refusal, (_asker, id) => ask({ type: 'stop', id }))
  channels.listen(audio, (id, channel, samples) => {
    // One frame of sound that cannot be used is no reason to disturb a recording.
    ask({ type: 'audio', id, channel, samples }).catch(() => undefined)
  })
}
