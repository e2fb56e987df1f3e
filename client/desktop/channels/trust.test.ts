import { join } from 'node:path'
import { SHELL_IPC, TERMINAL_IPC } from '@zarvo/contracts/daemon/bridge'
import { IPC } from '@zarvo/contracts/daemon/workspace-calls'
import { app, BrowserWindow, ipcMain, type WebFrameMain } from '@zarvo/desktop-runtime'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createApplication } from '../application.ts'
import { findPlaces } from '../places.ts'
import { scriptedService } from '@zarvo/service-client/testing/scripted-service'

vi.mock('electron', () => import('@zarvo/desktop-runtime'))
/** The rule is the shell's own; no browser has to come up for it. */
vi.mock('playwright-core', () => ({
  chromium: { launchPersistentContext: () => new Promise(() => {}) },
}))

/** The channels on which a page asks; on all others one side only tells the other something. */
const told = [
  IPC.filesChanged,
  IPC.agentActivity,
  TERMINAL_IPC.event,
  ...Object.values(SHELL_IPC.miniRecorder),
  ...Object.values(SHELL_IPC.mini),
  ...Object.values(SHELL_IPC.window),
  SHELL_IPC.transcription.audio,
  SHELL_IPC.transcription.event,
  SHELL_IPC.execution.event,
  SHELL_IPC.clientPlugins.event,
  SHELL_IPC.browser.event,
  SHELL_IPC.browser.page,
  SHELL_IPC.openLink.pushed,
]
/**
 * Each family is an object of channel names; flattening them gives one list, whose length is the
 * number of refusals expected below.
 */
const asked = [IPC, TERMINAL_IPC, ...Object.values(SHELL_IPC)]
  .flatMap((family): string[] => Object.values(family))
  .filter((channel) => !(told as string[]).includes(channel))

test('every channel answers the interface and refuses whatever else lives in its window', async () => {
  const { appRoot } = scriptedService('')
  app.setPath('userData', appRoot)
  const shellFolder = join(appRoot, 'client/dist/desktop')
  const places = findPlaces(shellFolder, false, {})
  const application = createApplication(places, shellFolder, { name: undefined, offset: 0 })
  application.start()
  onTestFinished(() => application.close())
  const sender = BrowserWindow.getAllWindows()[0]?.webContents
  if (!sender) throw new Error('The application has no window.')

  // Answers with the channels that refused, so a channel that let the frame in is missing from the
  // count.
  const refusals = async (senderFrame: WebFrameMain | null) => {
    const answers = await Promise.all(
      asked.map(async (channel) => {
        const answer = await ipcMain.answer(
          { sender, senderFrame },
          { kind: 'invoke', channel, args: [] },
        )
        // Channels set up with `answer` carry the error inside the envelope in `value`; those set
        // up with `direct` fail, and the error lies on the answer itself.
        const { error } = (answer.value ?? answer) as { error?: string }
        return [channel, error ?? '']
      }),
    )
    // Only the wording of a refusal counts. A handler that ran and failed over its missing
    // arguments gives another text and is left out.
    return answers.filter(([, error]) => /^(?:Error: )?Untrusted /.test(String(error)))
  }
  // This frame has the interface's own address but is not the window's main frame, so a check of
  // the address alone would let it in.
  const frameInside = { url: places.interfaceUrl.href }
  expect(await refusals(frameInside)).toHaveLength(asked.length)
  expect(await refusals(null)).toHaveLength(asked.length)
  // Without this call, a rule that refuses everybody would pass the test too.
  const answer = await ipcMain.answer(
    { sender, senderFrame: sender.mainFrame },
    { kind: 'invoke', channel: SHELL_IPC.app.info, args: [] },
  )
  expect(answer.value).toMatchObject({ packaged: false })
})
