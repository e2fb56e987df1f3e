/**
 * The shell: the application's privileged process. It owns the windows, guards what their pages may
 * do, and answers them on the message channels.
 */
import { join } from 'node:path'
import { app, protocol } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { Channels } from './channels/channels.ts'
import {
  installContentChannel,
  installExecutionChannels,
  installPluginStorageChannels,
} from './channels/service-channels.ts'
import { installWindowChannels } from './channels/window-channels.ts'
import { ContentService } from './local-service/content-service.ts'
import { ExecutionService } from './local-service/execution-service.ts'
import { PluginStorageService } from './local-service/plugin-storage-service.ts'
import { mainPagePolicy, socketOrigin } from './local-service/page-policy.ts'
import { ServiceCommands } from './local-service/service-command.ts'
import { serviceProgram } from './local-service/service-program.ts'
import { OpenLinks } from './open-links.ts'
import { findPlaces } from './places.ts'
import { installPagePolicies, installPermissions } from './security/permissions.ts'
import { RecordingRights } from './security/recording-rights.ts'
import { WINDOWS_APPLICATION_ID } from './settings.ts'
import { telemetryMode } from './telemetry.ts'
import { shellText } from './texts.ts'
import { serveInterfaceFile } from './windows/interface-files.ts'
import { MainWindow } from './windows/main-window.ts'

const shellFolder = import.meta.dirname
const places = findPlaces(shellFolder, app.isPackaged, process.env)
/** Settings that only a build under development follows. */
const development = app.isPackaged ? {} : process.env

if (development.ZARVO_USER_DATA_DIR) app.setPath('userData', development.ZARVO_USER_DATA_DIR)
app.setName('Zarvo')
if (process.platform === 'win32') app.setAppUserModelId(WINDOWS_APPLICATION_ID)
protocol.registerSchemesAsPrivileged([
  { scheme: 'zarvo', privileges: { standard: true, secure: true, supportFetchAPI: true } },
])

const program = serviceProgram(places.appRoot)
const commands = new ServiceCommands(program)

const main = new MainWindow({
  places,
  bridgeScript: join(shellFolder, 'preload', 'main.js'),
  deviceName: development.ZARVO_DEVICE_NAME,
  offset: Number(development.ZARVO_DEV_WINDOW_OFFSET) || 0,
  texts: () => shellText(() => app.getPreferredSystemLanguages()),
  pageLoads: () => links.pageLoads(),
  pageLeft: () => {},
})

const links = new OpenLinks((link) => {
  const pushed = main.push(SHELL_IPC.openLink.pushed, link)
  if (pushed) main.focus()
  return pushed
})

/**
 * Makes this the only instance of an installed application: a second one hands its command line
 * over to the first and ends.
 */
function takeInstance(): boolean {
  if (!app.isPackaged) return true
  if (!app.requestSingleInstanceLock()) return false
  app.setAsDefaultProtocolClient('zarvo')
  app.on('second-instance', (_event, words) => {
    if (!words.some((word) => links.receive(word))) main.focus()
  })
  return true
}

function onAppReady(): void {
  // The first requests of the page find their processes started.
  commands.prepare()
  if (process.platform === 'darwin') app.dock?.setIcon(places.icon)
  const rights = new RecordingRights()
  installPermissions(main, rights)
  const server = places.developmentServer
  const serverSources = server ? ["'self'", socketOrigin(server.href)] : []
  installPagePolicies(places, mainPagePolicy(process.env, serverSources))
  protocol.handle('zarvo', (request) => serveInterfaceFile(places.interfaceFolder, request))

  const channels = new Channels((event) => main.trusts(event))
  installContentChannel(channels, new ContentService(commands))
  installExecutionChannels(channels, new ExecutionService(commands, program), () => false)
  installPluginStorageChannels(channels, new PluginStorageService(commands))
  installWindowChannels(channels, main, links, () => ({
    version: app.getVersion(),
    packaged: app.isPackaged,
    os: process.platform,
    arch: process.arch,
    telemetry: telemetryMode(process.env),
  }))

  main.create()
  app.on('activate', () => (main.current ? main.focus() : main.create()))
}

if (takeInstance()) {
  app.on('open-url', (event, address) => {
    event.preventDefault()
    links.receive(address)
  })
  process.argv.slice(1).some((word) => links.receive(word))

  app.on('window-all-closed', () => {
    if (process.platform !== 'darwin') app.quit()
  })
  app.on('will-quit', () => commands.close())

  app
    .whenReady()
    .then(onAppReady)
    .catch((failure: unknown) => {
      console.error('Could not start Zarvo:', failure)
      app.quit()
    })
} else {
  app.exit(0)
}
