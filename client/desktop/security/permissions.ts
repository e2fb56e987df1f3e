/** What the page may do beyond plain page code, decided for the interface's own main frame alone. */
import { pagePolicy } from '@zarvo/service-client/page-policy'
import { desktopCapturer, session, type WebContents } from 'electron'
import { originOf, type Places } from '../places.ts'
import type { MainWindow } from '../windows/main-window.ts'
import type { RecordingRights } from './recording-rights.ts'

const PERMISSIONS = [
  'local-fonts',
  'clipboard-read',
  'clipboard-sanitized-write',
  'notifications',
  'display-capture',
  // The cloud's check that a person asks is a frame, and may run on this computer. What the browser
  // calls this has changed.
  'local-network-access',
  'local-network',
  'loopback-network',
]

interface Requester {
  contents: WebContents | null
  isMainFrame: boolean
  url: string | undefined
}

export function installPermissions(main: MainWindow, rights: RecordingRights): void {
  const admits = (permission: string, onlyAudio: boolean, { contents, ...asks }: Requester) =>
    (PERMISSIONS.includes(permission) || (permission === 'media' && onlyAudio)) &&
    contents !== null &&
    contents === main.current?.webContents &&
    asks.isMainFrame &&
    main.isInterface(asks.url ?? '')

  const { defaultSession } = session
  defaultSession.setPermissionRequestHandler((contents, permission, answer, details) => {
    const types = 'mediaTypes' in details ? details.mediaTypes : undefined
    const onlyAudio = types !== undefined && types.every((type) => type === 'audio')
    const admitted = admits(permission, onlyAudio, {
      contents,
      isMainFrame: details.isMainFrame,
      url: details.requestingUrl,
    })
    if (admitted && permission === 'media' && process.platform === 'darwin') {
      rights.askMicrophone().then(answer, () => answer(false))
    } else {
      answer(admitted)
    }
  })
  defaultSession.setPermissionCheckHandler((contents, permission, _origin, details) =>
    admits(permission, details.mediaType === 'audio', {
      contents,
      isMainFrame: details.isMainFrame,
      url: details.requestingUrl,
    }),
  )
  if (rights.source !== 'none') installSystemAudio(main)
}

/** A page captures the display only for the computer's own sound, which comes with a picture. */
function installSystemAudio(main: MainWindow): void {
  session.defaultSession.setDisplayMediaRequestHandler((request, answer) => {
    const { audioRequested, frame } = request
    const contents = main.current?.webContents
    const asked = frame !== null && frame === contents?.mainFrame && main.isInterface(frame.url)
    if (!audioRequested || !asked) return answer(null)
    if (process.platform === 'darwin') return answer({ video: frame, audio: 'loopback' })

    desktopCapturer
      .getSources({ types: ['screen'], thumbnailSize: { width: 0, height: 0 } })
      .then(([screen]) => answer(screen ? { video: screen, audio: 'loopback' } : null))
      .catch(() => answer(null))
  })
}

/** Gives every answer of the interface's own origin the policy of its page. */
export function installPagePolicies({ interfaceUrl }: Places, mainPolicy: string): void {
  session.defaultSession.webRequest.onHeadersReceived(({ url, responseHeaders }, answer) => {
    const address = new URL(url)
    if (originOf(address) !== originOf(interfaceUrl)) return answer({})
    const others = Object.entries(responseHeaders ?? {}).filter(
      ([name]) => name.toLowerCase() !== 'content-security-policy',
    )
    answer({
      responseHeaders: {
        ...Object.fromEntries(others),
        'Content-Security-Policy': [pagePolicy(address.pathname, mainPolicy)],
      },
    })
  })
}
