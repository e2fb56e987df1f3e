/**
 * The shell: the application's privileged process. It owns the windows, guards what their pages may
 * do, and answers them on the message channels.
 */
import { app, protocol } from 'electron'
import { createApplication } from './application.ts'
import { findPlaces } from './places.ts'
import { WINDOWS_APPLICATION_ID } from './settings.ts'

const places = findPlaces(import.meta.dirname, app.isPackaged, process.env)
/** Settings that only a build under development follows. */
const development = app.isPackaged ? {} : process.env

if (development.ZARVO_USER_DATA_DIR) app.setPath('userData', development.ZARVO_USER_DATA_DIR)
app.setName('Zarvo')
if (process.platform === 'win32') app.setAppUserModelId(WINDOWS_APPLICATION_ID)
protocol.registerSchemesAsPrivileged([
  { scheme: 'zarvo', privileges: { standard: true, secure: true, supportFetchAPI: true } },
])

const application = createApplication(places, import.meta.dirname, {
  name: development.ZARVO_DEVICE_NAME,
  offset: Number(development.ZARVO_DEV_WINDOW_OFFSET) || 0,
})

/** An installed application runs once: a second start hands its links to the first and ends. */
function isOnlyInstance(): boolean {
  if (!app.isPackaged) return true
  if (!app.requestSingleInstanceLock()) return false
  app.setAsDefaultProtocolClient('zarvo')
  app.on('second-instance', (_event, words) => {
    if (!application.openLinkAmong(words)) application.main.focus()
  })
  return true
}

function run(): void {
  app.on('open-url', (event, address) => {
    event.preventDefault()
    application.openLinkAmong([address])
  })
  application.openLinkAmong(process.argv.slice(1))

  app.on('activate', () => application.activate())
  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('before-quit', () => application.quits())
  app.on('will-quit', (event) => {
    const leaving = application.close()
    if (!leaving) return
    event.preventDefault()
    void leaving.finally(() => app.quit())
  })

  // The runtime is ready only after this module has run, so the module cannot wait for it.
  app
    .whenReady()
    .then(() => application.start())
    .catch((failure: unknown) => {
      console.error('Could not start Zarvo:', failure)
      app.quit()
    })
}

if (isOnlyInstance()) run()
else app.exit(0)
