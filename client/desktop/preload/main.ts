/** The interface page's bridge to the shell: its method calls become messages on the channels. */
import { contextBridge } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { BrowserBridge, MiniRecorderBridge } from '@zarvo/modules/daemon-bridge'
import { desktopBridge } from './desktop-bridge.ts'
import { ask, listen, send } from './messages.ts'

const { browser, miniRecorder } = SHELL_IPC

const browserBridge: BrowserBridge = {
  create: (scope, pluginId) => ask(browser.create, scope, pluginId),
  request: (scope, command) => ask(browser.request, scope, command),
  dispose: (scope) => ask(browser.dispose, scope),
  snapshot: (scope) => ask(browser.snapshot, scope),
  onChange: (listener) => listen(browser.event, listener),
  onPage: (listener) => listen(browser.page, listener),
}

const miniRecorderBridge: MiniRecorderBridge = Object.freeze({
  // The page's values are checked at run time: only a literal `true` counts as recording, and a
  // level that is no number becomes 0.
  state: (recording: unknown, level: unknown) =>
    send(miniRecorder.state, recording === true, typeof level === 'number' ? level : 0),
  // The wrapper drops the message's payload, so the page's listener is called without arguments.
  onOpen: (listener: () => void) => listen(miniRecorder.open, () => listener()),
})

// The page finds the bridges as globals of its window. The context bridge copies plain values and
// passes functions as proxies, so the page never holds `ipcRenderer` itself.
contextBridge.exposeInMainWorld('zarvo', desktopBridge)
contextBridge.exposeInMainWorld('zarvoBrowser', browserBridge)
contextBridge.exposeInMainWorld('zarvoMiniRecorder', miniRecorderBridge)
