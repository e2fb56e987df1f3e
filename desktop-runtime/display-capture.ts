/** Puts a page's wish to capture the display before the application, as its permissions are. */
import type { RuntimeCall } from './messages.ts'
import type { WebContents, WebFrameMain } from './web-contents.ts'

export interface DisplayRequest {
  frame: WebFrameMain | null
  securityOrigin: string
  videoRequested: boolean
  audioRequested: boolean
  userGesture: boolean
}

export type DisplayRequestHandler = (
  request: DisplayRequest,
  answer: (streams: { video?: unknown; audio?: unknown } | null) => void,
) => void

/** What the browser runs before a page. Which part of the display an admitted page gets, it asks itself. */
export const CAPTURE_SCRIPT = `{
  const call = window.zarvoDesktopRuntime
  const devices = navigator.mediaDevices
  const capture = devices?.getDisplayMedia?.bind(devices)
  if (capture) devices.getDisplayMedia = async (options = {}) => {
    const asked = {
      audio: Boolean(options.audio),
      video: options.video !== false,
      gesture: navigator.userActivation.isActive,
    }
    const answer = await call?.({ kind: 'capture', channel: '', args: [asked] })
    if (!answer?.value) throw new DOMException('Permission denied', 'NotAllowedError')
    return capture(options)
  }
}`

/** Resolves with whether the application gives the page anything. */
export function askForDisplay(
  handler: DisplayRequestHandler | undefined,
  { mainFrame: frame }: WebContents,
  { args: [asked] }: RuntimeCall,
): Promise<boolean> {
  const { audio, video, gesture } = Object(asked) as Record<string, unknown>
  const request = {
    frame,
    securityOrigin: new URL(frame.url).origin,
    videoRequested: video === true,
    audioRequested: audio === true,
    userGesture: gesture === true,
  }
  return new Promise((answer) => {
    if (!handler) return answer(false)
    handler(request, (streams) => answer(Boolean(streams?.video ?? streams?.audio)))
  })
}
