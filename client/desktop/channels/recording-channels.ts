/** What this computer lets Zarvo record: how things stand, the system's question, its settings. */
import { app } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { recordingChannel, type RecordingRights } from '../security/recording-rights.ts'
import type { Channels } from './channels.ts'

const REFUSAL = 'Untrusted recording request.'

export function installRecordingChannels(channels: Channels, rights: RecordingRights): void {
  const { access, request, settings, relaunch } = SHELL_IPC.transcription
  channels.answer(access, REFUSAL, () => rights.access())
  channels.answer(request, REFUSAL, (channel) => rights.request(recordingChannel(channel)))
  channels.answer(settings, REFUSAL, async (channel) => {
    await rights.openSettings(recordingChannel(channel))
    return null
  })
  // Some systems let a program record only after it has been started again.
  channels.answer(relaunch, REFUSAL, () => {
    app.relaunch()
    app.quit()
    return null
  })
}
