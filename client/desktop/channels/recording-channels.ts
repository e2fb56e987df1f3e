/** What this computer lets Zarvo record, and the page's report that it does. */
import { app } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { recordingChannel, type RecordingRights } from '../security/recording-rights.ts'
import type { RecordingHold } from '../windows/recording-hold.ts'
import type { Channels } from './channels.ts'

const REFUSAL = 'Untrusted recording request.'

export function installRecordingChannels(
  channels: Channels,
  rights: RecordingRights,
  recording: RecordingHold,
  mayLeavePage: () => Promise<boolean>,
): void {
  const { access, request, settings, relaunch } = SHELL_IPC.transcription
  channels.answer(access, REFUSAL, () => rights.access())
  channels.answer(request, REFUSAL, (_asker, channel) => rights.request(recordingChannel(channel)))
  channels.answer(settings, REFUSAL, async (_asker, channel) => {
    await rights.openSettings(recordingChannel(channel))
    return null
  })
  // Some systems let a program record only after it has been started again. A start that is asked for
  // cannot be taken back, so the person is asked about unsaved drafts before.
  channels.answer(relaunch, REFUSAL, async () => {
    if (await mayLeavePage()) {
      app.relaunch()
      app.quit()
    }
    return null
  })
  channels.listen(SHELL_IPC.miniRecorder.state, (records, level) =>
    recording.setState(records === true, typeof level === 'number' ? level : 0),
  )
}
