/** What the operating system lets Zarvo record, and how it asks the person. */
import { desktopCapturer, shell, systemPreferences } from 'electron'
import {
  RECORDING_CHANNELS,
  type RecordingAccess,
  type RecordingChannel,
  type RecordingPermission,
} from '@zarvo/contracts/daemon/shell'

/**
 * The source is indexed out of the access type, so a new kind added in the contract is accepted
 * here without a second list.
 */
type SystemSource = RecordingAccess['system']['source']

const PERMISSIONS: RecordingPermission[] = ['granted', 'denied', 'not-determined', 'restricted']

/** How the computer's own sound can be had on a system of this version. */
function systemSource(platform: NodeJS.Platform, version: string): SystemSource {
  if (platform === 'win32') return 'loopback'
  if (platform !== 'darwin') return 'none'
  // Missing or non-numeric parts count as 0, so an empty version yields 'none'. '14.2.1' gives 14
  // and 2 and so 'audio-capture', '14.1' falls to 'screen-recording', and '12.7' to 'none'.
  const [major = 0, minor = 0] = version.split('.').map((part) => Number.parseInt(part, 10) || 0)
  if (major > 14 || (major === 14 && minor >= 2)) return 'audio-capture'
  return major >= 13 ? 'screen-recording' : 'none'
}

const MAC_PRIVACY = 'x-apple.systempreferences:com.apple.preference.security?Privacy_'

/**
 * A channel without an entry makes openSettings throw, as 'system' does on win32.
 */
const SETTINGS_PAGES: Partial<Record<NodeJS.Platform, Partial<Record<RecordingChannel, string>>>> =
  {
    darwin: { microphone: `${MAC_PRIVACY}Microphone`, system: `${MAC_PRIVACY}ScreenCapture` },
    win32: { microphone: 'ms-settings:privacy-microphone' },
  }

export function recordingChannel(value: unknown): RecordingChannel {
  const channel = RECORDING_CHANNELS.find((known) => known === value)
  if (!channel) throw new Error('Invalid recording channel.')
  return channel
}

export class RecordingRights {
  readonly source = systemSource(process.platform, process.getSystemVersion?.() ?? '')

  access(): RecordingAccess {
    return {
      microphone: mediaStatus('microphone'),
      system: { source: this.source, permission: this.#systemPermission() },
    }
  }

  /**
   * 'audio-capture' and 'none' both report 'unknown', because no status is read for them.
   */
  #systemPermission(): RecordingPermission {
    if (this.source === 'loopback') return 'granted'
    return this.source === 'screen-recording' ? mediaStatus('screen') : 'unknown'
  }

  /** Whether the microphone may be used; the person is asked where the system has not decided. */
  async askMicrophone(): Promise<boolean> {
    const status = mediaStatus('microphone')
    if (status === 'not-determined' && process.platform === 'darwin') {
      return systemPreferences.askForMediaAccess('microphone')
    }
    // Only an explicit refusal counts as no. 'unknown', and 'not-determined' outside macOS, let
    // the caller go on.
    return status !== 'denied' && status !== 'restricted'
  }

  /**
   * Access is read after the prompt has settled, so the result carries the person's answer. Where
   * nothing needs asking, this is just the current state.
   */
  async request(channel: RecordingChannel): Promise<RecordingAccess> {
    if (channel === 'microphone') await this.askMicrophone()
    else await this.#promptForScreen()
    return this.access()
  }

  async openSettings(channel: RecordingChannel): Promise<void> {
    // The page is looked up first, so an unsupported channel fails before the person is prompted.
    const page = SETTINGS_PAGES[process.platform]?.[channel]
    if (!page) throw new Error(`No settings page allows ${channel} audio on this computer.`)
    // Awaited before the page opens, so that the application can already be in the list shown
    // there.
    if (channel === 'system') await this.#promptForScreen()
    await shell.openExternal(page)
  }

  /** Listing the screens makes the system ask the person, and list Zarvo in its settings. */
  async #promptForScreen(): Promise<void> {
    // A failed listing is swallowed below; callers learn the outcome from the status, not from
    // this promise.
    if (this.source !== 'screen-recording' || mediaStatus('screen') === 'granted') return
    await desktopCapturer
      .getSources({ types: ['screen'], thumbnailSize: { width: 0, height: 0 } })
      .catch(() => undefined)
  }
}

/**
 * Electron reports this status only on macOS and Windows. A value outside PERMISSIONS also becomes
 * 'unknown'.
 */
function mediaStatus(kind: 'microphone' | 'screen'): RecordingPermission {
  if (process.platform !== 'darwin' && process.platform !== 'win32') return 'unknown'
  const status = systemPreferences.getMediaAccessStatus(kind)
  return PERMISSIONS.includes(status) ? status : 'unknown'
}
