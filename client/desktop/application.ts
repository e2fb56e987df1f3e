/** Puts the shell's windows, services and channels together, and ends them in order. */
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { mainPagePolicy, socketOrigin } from '@zarvo/service-client/page-policy'
import { serviceProgram } from '@zarvo/service-client/service-program'
import { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import { app, protocol } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { IPC } from '@zarvo/contracts/daemon/workspace-calls'
import type { AppUpdateState } from '@zarvo/contracts/daemon/shell'
import { BrowserSurfaces } from './browser/browser-surfaces.ts'
import { installBrowserChannels } from './channels/browser-channels.ts'
import { Channels } from './channels/channels.ts'
import { installRecordingChannels } from './channels/recording-channels.ts'
import {
  installContentChannel,
  installExecutionChannels,
  installPluginStorageChannels,
} from './channels/service-channels.ts'
import { installTranscriptionChannels } from './channels/transcription-channels.ts'
import { installUpdateChannels } from './channels/update-channels.ts'
import { installWindowChannels } from './channels/window-channels.ts'
import { installTerminalChannels, installWorkspaceChannels } from './channels/workspace-channels.ts'
import { ContentService, type AskAccount } from './local-service/content-service.ts'
import { ExecutionService } from './local-service/execution-service.ts'
import { HostHolder } from './local-service/host-holder.ts'
import { PluginStorageService } from './local-service/plugin-storage-service.ts'
import { ServiceCommands } from '@zarvo/service-client/service-commands'
import { TranscriberProcess } from './local-service/transcriber-process.ts'
import { OpenLinks } from './open-links.ts'
import type { Places } from './places.ts'
import { installPagePolicies, installPermissions } from './security/permissions.ts'
import { RecordingRights } from './security/recording-rights.ts'
import { telemetryMode } from './telemetry.ts'
import { shellText } from './texts.ts'
import { createUpdateController } from './updates/create-controller.ts'
import { serveInterfaceFile } from './windows/interface-files.ts'
import { MainWindow } from './windows/main-window.ts'
import { MiniRecorder } from './windows/mini-recorder.ts'
import { RecordingHold } from './windows/recording-hold.ts'

export interface Application {
  main: MainWindow
  /** Opens the first link into Zarvo among some words, if there is one. */
  openLinkAmong(words: readonly string[]): boolean
  /** Starts everything, once the desktop runtime is ready. */
  start(): void
  /** The person clicked the application while it runs. */
  activate(): void
  /**
   * Only notes that the application is ending; close() does the ending itself.
   */
  quits(): void
  /** Ends what the shell has started; the promise of what still has to be waited for, if any. */
  close(): Promise<void> | undefined
}

export interface WindowUnderDevelopment {
  name: string | undefined
  offset: number
}

/**
 * The parts refer to each other through callbacks, and several name main or links before those
 * constants are initialised. That works as long as no constructor calls its callback at once; one
 * that did would throw a ReferenceError.
 */
export function createApplication(
  places: Places,
  shellFolder: string,
  window: WindowUnderDevelopment,
): Application {
  // Asks for the system's languages when a text is needed, so nothing here holds on to one
  // language.
  const texts = () => shellText(() => app.getPreferredSystemLanguages())
  const program = serviceProgram(places.appRoot)
  // Tells the service which requests come from this run of the application.
  const environment = { ...program.environment, ZARVO_LAUNCH: randomUUID() }
  // Only these commands get the environment with ZARVO_LAUNCH; the transcriber, the workspace host
  // and the execution service receive the plain program.
  const commands = new ServiceCommands({ ...program, environment })
  const transcriber = new TranscriberProcess(program, (event) => {
    main.push(SHELL_IPC.transcription.event, event)
  })
  // Both listeners are attached inside the factory, so each client it makes reports to the window.
  // For the project, ?? passes over ZARVO_PROJECT_DIR only when it is unset: set but empty, it
  // still wins over ZARVO_EXAMPLE_DIR, and || then turns it into undefined.
  const host = new HostHolder(() => {
    const client = new WorkspaceHostClient(program, {
      appRoot: places.appRoot,
      parentOrigin: places.parentOrigin,
      project: (process.env.ZARVO_PROJECT_DIR ?? process.env.ZARVO_EXAMPLE_DIR) || undefined,
    })
    client.onFilesChanged((changes) => main.push(IPC.filesChanged, changes))
    client.onAgentActivity((event) => main.push(IPC.agentActivity, event))
    return client
  })
  const updates = createUpdateController()
  let surfaces: BrowserSurfaces | undefined
  // True from quits() or just before an update is installed, until goOn() takes it back. It
  // decides whether a finished window ends the application, and it stops activate() from opening
  // another.
  let quitting = false
  // True from the moment an update starts ending the service until goOn(). The execution channels
  // read it too.
  let installing = false
  let started = false

  const recorder = new MiniRecorder({
    bridgeScript: join(shellFolder, 'preload', 'mini-recorder.js'),
    pageScript: join(shellFolder, 'pages', 'mini-recorder.js'),
    placeFile: join(app.getPath('userData'), 'mini-recorder.json'),
    label: () => texts().miniRecorder,
    open() {
      main.focus()
      main.push(SHELL_IPC.miniRecorder.open)
    },
  })
  const recording = new RecordingHold(recorder, () => quitting)

  const main = new MainWindow({
    places,
    bridgeScript: join(shellFolder, 'preload', 'main.js'),
    deviceName: window.name,
    offset: window.offset,
    texts,
    // Each new window gets its own surfaces. The browser channels therefore take a function that
    // reads the variable, not its value at the time they are installed.
    created(made) {
      recording.watch(made)
      surfaces = new BrowserSurfaces(made, places.parentOrigin, texts)
    },
    pageLoads() {
      links.pageLoads()
      transcriber.abandon()
    },
    // What belonged to the page ends with it: its web views close and recording is set to off,
    // while terminals are detached. host.current is used instead of host.get(), so leaving a page
    // asks for no host where there is none.
    pageLeft() {
      surfaces?.close()
      recording.setState(false, 0)
      host.current?.terminals.detachAll().catch(console.error)
    },
    finished: () => (quitting ? app.quit() : main.current?.close()),
    stayed: goOn,
  })

  const links = new OpenLinks((link) => {
    // The result tells OpenLinks whether the link reached a page; the window comes forward only
    // then.
    const pushed = main.push(SHELL_IPC.openLink.pushed, link)
    if (pushed) main.focus()
    return pushed
  })

  /** The application was about to end and does not: everything works again as before. */
  function goOn(): void {
    quitting = false
    installing = false
    host.reopen()
    main.stays()
  }

  /** Ends all of the local service, which runs from the installed files, and lets the updater go on. */
  async function installUpdate(instanceId: string | null): Promise<void> {
    // Asked before anything is touched: if the person stays, the error leaves the service running
    // and needs no goOn().
    if (!(await main.mayBeLeft())) throw new Error(texts().draftsBeforeUpdate)
    installing = true
    try {
      await host.get().stopLocal(instanceId)
      // A host that fails to close is only logged and the update proceeds, whereas a failure of
      // stopLocal or commands.close() calls it off.
      await host.close().catch(console.error)
      await commands.close()
      // Set before install(), so that a window which finishes from here on quits the application
      // instead of merely closing.
      quitting = true
      updates.install()
    } catch (failure) {
      goOn()
      throw failure
    }
  }

  /** Brings the window to the front, or opens one: on macOS the application runs on without. */
  function activate(): void {
    if (!started || quitting) return
    if (main.current) main.focus()
    else main.create()
  }

  // A failure can be reported after install() has returned, where the catch in installUpdate no
  // longer sees it. The check of installing keeps other update failures, such as one while looking
  // for updates, from calling goOn().
  function updateChanged(state: AppUpdateState): void {
    main.current?.webContents.send(SHELL_IPC.updates.state, state)
    // The installer could not do its work, and nothing ends the application any more.
    if (installing && state.failure) goOn()
  }

  function installChannels(rights: RecordingRights): void {
    const channels = new Channels((sender) => main.trusts(sender))
    const execution = new ExecutionService(commands, program)
    // Asks the holder on each use, so no channel keeps a client of its own.
    const workspace = () => host.get()
    installUpdateChannels(channels, updates, workspace, installUpdate)
    installTranscriptionChannels(channels, transcriber)
    installRecordingChannels(channels, rights, recording, () => main.mayBeLeft())
    installExecutionChannels(channels, execution, () => installing)
    const askAccount: AskAccount = async (sync) =>
      workspace().run('account', { type: 'sync', sync }, null)
    installContentChannel(channels, new ContentService(commands, askAccount))
    installPluginStorageChannels(
      channels,
      new PluginStorageService(commands, execution.pluginChanges),
    )
    installBrowserChannels(channels, () => surfaces)
    installTerminalChannels(channels, workspace)
    installWorkspaceChannels(channels, workspace)
    installWindowChannels(channels, main, links, () => ({
      version: app.getVersion(),
      packaged: app.isPackaged,
      os: process.platform,
      arch: process.arch,
      telemetry: telemetryMode(process.env),
    }))
  }

  return {
    main,

    openLinkAmong(words) {
      // some() stops at the first word that links accepts: of two links among the words, the
      // second is not received.
      const isLink = words.some((word) => links.receive(word))
      // The link waits for a page, which comes with the window.
      if (isLink && !main.current) activate()
      return isLink
    },

    start() {
      // The page's first requests find their processes started.
      commands.prepare()
      if (process.platform === 'darwin') app.dock?.setIcon(places.icon)
      const rights = new RecordingRights()
      installPermissions(main, rights)
      const server = places.developmentServer
      const serverSources = server ? ["'self'", socketOrigin(server.href)] : []
      installPagePolicies(places, mainPagePolicy(process.env, serverSources))
      protocol.handle('zarvo', (request) => serveInterfaceFile(places.interfaceFolder, request))
      installChannels(rights)
      // Registered before start(), so that the first state is not missed.
      updates.onState(updateChanged)
      updates.start().catch((failure: unknown) => {
        console.error('Updates are unavailable:', failure)
      })
      // Comes after the permissions, page policies, zarvo protocol and channels, which the page
      // relies on as soon as it loads.
      main.create()
      // Until this is set activate() does nothing, so a link that arrives early waits for the
      // window made here.
      started = true
    },

    activate,

    quits() {
      quitting = true
    },

    close() {
      transcriber.close()
      recorder.close()
      // With no host, and if commands.close() gives undefined, the list is empty and close()
      // returns undefined: the caller has nothing to wait for. A failing host is logged, but a
      // rejection from the commands reaches the caller.
      const leaving = [commands.close(), host.current && host.close().catch(console.error)].filter(
        (ending) => ending !== undefined,
      )
      if (leaving.length > 0) return Promise.all(leaving).then(() => undefined)
    },
  }
}
