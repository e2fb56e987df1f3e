/** What a view asks the window for. Each answer carries the number of its request. */
import { fieldsOf, type JsonObject, plainCopy } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isWhole } from '@zarvo/basics/values'
import { parseAgentBrowserCommand } from '@zarvo/contracts/daemon/agent-browser-commands'
import { errorMessage } from '@zarvo/modules/errors'
import { watch } from 'vue'
import { checkNames } from '../check-names.ts'
import { useBrowserTabs } from './browser/use-browser-tabs.ts'
import { may, type ViewPort } from './port.ts'
import type { PluginViewProps, ShownWebLink, WebLinkCommand } from './types.ts'

/**
 * The fields of the result are spread into the response, so an answer gives an object such as `{
 * value }` or `{ icons }`.
 */
type Answer = (request: JsonObject) => JsonObject | Promise<JsonObject>

/**
 * Gives a table of handlers by message kind: `plugin-file-request` is answered with
 * `plugin-file-response` and the same id. A handler posts its failures as an `error` text instead
 * of throwing them.
 */
export function useRequests(port: ViewPort, pageTitle: string) {
  const { props, post } = port
  const browser = useBrowserTabs(port, pageTitle)
  const isOpenedFor = (kind: string) =>
    props.context !== undefined && 'kind' in props.context && props.context.kind === kind

  watch(
    () => props.file,
    () => isOpenedFor('file-viewer') && post({ kind: 'plugin-file-change' }),
  )
  // Compared as JSON text, so a new object with the same content tells the view nothing, while a
  // change within the link does. A link that goes away is not announced.
  watch(
    () => JSON.stringify(props.webLink),
    (link) =>
      link !== undefined &&
      isOpenedFor('web-link') &&
      post({ kind: 'plugin-web-link-change', link: JSON.parse(link) }),
  )

  /** By the middle of the messages' names: how each is answered, and what a failure without words says. */
  const families: Record<string, [answer: Answer, failed: string]> = {
    browser: [
      async ({ command }) => {
        // Asked anew for each request, because a plugin can be stopped or disabled while its frame
        // still sends messages.
        if (!may(port, 'browser')) throw new Error('Plugin does not declare browser access.')
        return { value: await browser.request(command) }
      },
      'Browser request failed.',
    ],
    'agent-browsers': [
      ({ command }) => {
        if (!may(port, 'agent-browsers')) {
          throw new Error('Plugin does not declare agent browser access.')
        }
        parseAgentBrowserCommand(command)
        // Nothing here can show the browsers of agents yet.
        throw new Error('Agent browser request failed.')
      },
      'Agent browser request failed.',
    ],
    file: [
      () => {
        if (!isOpenedFor('file-viewer') || !props.file) {
          throw new Error('No file is available to this view.')
        }
        // The bytes alone, of whatever they are a part of here.
        return { value: props.file.slice().buffer }
      },
      '',
    ],
    'web-link': [
      async ({ command }) => {
        if (!isOpenedFor('web-link') || !props.webLink) {
          throw new Error('No web link is available to this view.')
        }
        return { value: await answerWebLink(props, props.webLink, command) }
      },
      'Web link request failed.',
    ],
    'file-icons': [
      async ({ names }) => {
        checkNames(names, 255, 'Invalid file names.')
        const { fileIcons } = await import('./icons.ts')
        // Which one failed is nothing that a view can know.
        return { icons: await fileIcons(names).catch(() => Promise.reject(new Error())) }
      },
      'File icons are unavailable.',
    ],
    'tabler-icons': [
      async ({ names }) => {
        checkNames(names, 80, 'Invalid icon names.')
        const { tablerIcons } = await import('./icons.ts')
        return { icons: await tablerIcons(names) }
      },
      'Icons are unavailable.',
    ],
  }

  return Object.fromEntries(
    Object.entries(families).map(([name, [answer, failed]]) => {
      const respond = async (request: JsonObject) => {
        const { id } = request
        // A response without a usable id could not be matched to its request, so nothing is run
        // and nothing is posted.
        if (!isWhole(id, 1)) return
        const response = { kind: `plugin-${name}-response`, id }
        try {
          // Awaited inside the `try`, so an answer that throws at once and one that rejects later
          // both end in the same error response.
          post({ ...response, ...(await answer(request)) })
        } catch (failure) {
          // The family's own sentence is used only where the failure brings no words, as with the
          // bare `Error` that the file icons reject with.
          post({ ...response, error: errorMessage(failure) || failed })
        }
      }
      return [`plugin-${name}-request`, respond]
    }),
  )
}

/**
 * Answers a read from the link at hand and passes the other commands on to the view's owner. These
 * yield null once the owner is done, and a rejection by the owner becomes the error that the view
 * receives.
 */
async function answerWebLink(
  { webLinkRequest }: Readonly<PluginViewProps>,
  link: ShownWebLink,
  command: unknown,
): Promise<unknown> {
  const { type, url } = fieldsOf(command)
  // Reading comes before the checks below, since it needs neither an address nor a link that can
  // be changed.
  if (type === 'read') return plainCopy(link)
  const isKnown = type === 'update' || type === 'open-external'
  if (!isKnown || !hasUnits(url, 0, 8192)) throw new Error('Invalid web link request.')
  // Only `update` depends on `editable`; a link that is fixed here can still be opened outside.
  if (type === 'update' && !link.editable) throw new Error('This web link cannot be changed here.')
  // Built anew from the two checked fields, so nothing else that the view put into its command
  // reaches the owner.
  const asked: WebLinkCommand = { type, url }
  await webLinkRequest?.(asked)
  return null
}
