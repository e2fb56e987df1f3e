/*
 * Runs a real page from a local server in the browser and has it call `getDisplayMedia` twice,
 * with the permission refused and then given. The display handler grants nothing, so the page sees
 * the same error both times; what differs is whether the handler was reached. The session and the
 * server are closed when the test ends.
 */
import { createServer } from 'node:http'
import { listen } from '@zarvo/basics/node/port'
import { expect, onTestFinished, test, vi } from 'vitest'
import { temporaryFolder } from '../tests/temporary-folder.ts'
import { Session } from './session.ts'
import { WebContents } from './web-contents.ts'

test('a page captures the display only when both of the application’s handlers let it', async () => {
  const folder = temporaryFolder()
  const session = new Session(() => folder)
  const site = createServer((_, response) => response.end('Page'))
  onTestFinished(async () => {
    await session.close()
    site.close()
  })
  const url = `http://127.0.0.1:${await listen(site, 0, '127.0.0.1')}/`
  const contents = new WebContents(session, { title: '', width: 400, height: 300 })
  await contents.loadURL(url)
  const capture = () =>
    contents.executeJavaScript(
      `navigator.mediaDevices.getDisplayMedia({ audio: true }).catch(({ name }) => name)`,
    )

  const handler = vi.fn((_request: unknown, answer: (streams: null) => void) => answer(null))
  session.setDisplayMediaRequestHandler(handler)
  let isAdmitted = false
  // Reads the flag at each request, so changing it later admits the next one.
  session.setPermissionRequestHandler((_contents, permission, answer) =>
    answer(isAdmitted && permission === 'display-capture'),
  )
  expect(await capture()).toBe('NotAllowedError')
  expect(handler).not.toHaveBeenCalled()
  isAdmitted = true
  expect(await capture()).toBe('NotAllowedError')
  // The page named no `video`, which counts as wanting it.
  const request = { frame: contents.mainFrame, audioRequested: true, videoRequested: true }
  expect(handler.mock.lastCall?.[0]).toMatchObject(request)
})
