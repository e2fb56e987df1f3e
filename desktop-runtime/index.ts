/**
 * Stands in for the desktop runtime where its program cannot be had: the same module, as far as the
 * shell uses it, on the system's Chromium. The build puts it where a plain Node process finds it
 * under the runtime's own name; the runtime itself never sees it.
 */
export { app } from './app.ts'
export {
  BrowserWindow,
  WebContentsView,
  type BrowserWindowConstructorOptions,
} from './browser-window.ts'
export { ipcMain, type IpcMainEvent, type IpcMainInvokeEvent } from './ipc.ts'
export { session } from './sessions.ts'
export { desktopCapturer, dialog, net, protocol, shell, systemPreferences } from './system.ts'
export { nativeImage } from './native-image.ts'
export { screen } from './screen.ts'
export type { Session } from './session.ts'
export type { WebContents, WebFrameMain } from './web-contents.ts'

export type Point = Electron.Point
export type Rectangle = Electron.Rectangle
