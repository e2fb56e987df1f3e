/** The first script of a view's document: it gives the view its look and the API that it is written for. */
import { fieldsOf, type JsonObject, jsonObject, plainCopy } from '@zarvo/basics/json'
import { Listeners } from '@zarvo/basics/listeners'
import type { PluginViewApi } from '@zarvo/plugin-sdk/view-api'
import { checkNames } from '../../check-names.ts'
import { chordOf } from '../../chords.ts'
import { dragReplay } from '../../drag-replay.ts'
import { FLOOD, floodWatch } from '../flood.ts'
import { offerRandomIds } from '../random-ids.ts'
import { closeWaysOut } from './closed-ways.ts'
import { tellDrags } from './drags.ts'
import { tellSubmits } from './forms.ts'
import { keepPage } from './links.ts'
import { iconsOr, viewRequests } from './requests.ts'
import { isLanguage, type ViewSettings } from './settings.ts'
import { watchSheets } from './sheets.ts'
import { applyViewTheme } from './theme.ts'
import { keepWayBack } from './way-back.ts'

/** The page that holds the view writes them before this script. */
declare const viewSettings: ViewSettings

const { channel, core, context, dialog, dictation, liftPopups, liftSheets, shortcuts } =
  viewSettings
let { theme, locale, person } = viewSettings
/** The page that holds the view. */
const host = parent

// Runs from the document's head, before the body is parsed, so frames are watched for and the
// browser's own functions are taken before any markup or script of the view exists.
closeWaysOut()
offerRandomIds()
// This goes around `post`, which falls silent once the view has ended, so Escape can still ask for
// the close. Registered this early, its key listener also runs before any that the view adds.
if (dialog) keepWayBack(() => host.postMessage({ kind: 'plugin-ui-close', channel }, '*'))

const isFlood = floodWatch(FLOOD.view)
let isEnded = false
/**
 * Every message of the API goes through here. The one that makes a flood is replaced by a single
 * `plugin-ui-end`, and whatever follows is dropped. Views of the application's own aren't even
 * counted, as `core` is looked at first.
 */
const post = (message: JsonObject) => {
  if (isEnded) return
  // What runs away must not pile up on its way to the window either.
  isEnded = !core && isFlood()
  // The channel stands last, so no field of the message can take its place; the page around the
  // view ignores messages of another channel.
  host.postMessage(
    { ...(isEnded ? { kind: 'plugin-ui-end', reason: FLOOD.reason } : message), channel },
    '*',
  )
}

/**
 * Each family counts its own unanswered requests: while 8 files are pending a ninth is rejected,
 * and each answer makes room again. Without `patience` a request waits for as long as the answer
 * takes. The two icon families don't pass `unlimited`, so their limit holds for `core` as well.
 */
const asked = {
  browser: viewRequests(post, {
    name: 'browser',
    most: 32,
    tooMany: 'Too many browser requests.',
    patience: 10_000,
    timedOut: 'Browser request timed out.',
    unlimited: core,
  }),
  agentBrowsers: viewRequests(post, {
    name: 'agent-browsers',
    most: 16,
    tooMany: 'Too many agent browser requests.',
    patience: 15_000,
    timedOut: 'Agent browser request timed out.',
    unlimited: core,
  }),
  file: viewRequests(post, {
    name: 'file',
    most: 8,
    tooMany: 'Too many file requests.',
    unlimited: core,
    // What is thrown here rejects the promise of the request, since `viewRequests` reads answers
    // inside its own try.
    read({ value }) {
      if (!(value instanceof ArrayBuffer)) throw new Error('File read failed.')
      return new Uint8Array(value)
    },
  }),
  fileIcons: viewRequests(post, {
    name: 'file-icons',
    most: 8,
    tooMany: 'Too many file icon requests.',
    read: iconsOr('File icons are unavailable.'),
  }),
  tablerIcons: viewRequests(post, {
    name: 'tabler-icons',
    most: 8,
    tooMany: 'Too many icon requests.',
    read: iconsOr('Icons are unavailable.'),
  }),
  webLink: viewRequests(post, {
    name: 'web-link',
    most: 16,
    tooMany: 'Too many web link requests.',
    // A `null` in the answer reaches the view as `undefined`.
    read: ({ value }) => value ?? undefined,
  }),
}

/** What each kind of message tells, and whether it is worth telling. */
const heard: Record<
  string,
  { listeners: Listeners<unknown[]>; news(message: JsonObject): unknown[] | undefined }
> = {}

/** The way to listen to one kind of message. A function is in a family once, however often it is added. */
function hear(kind: string, news: (message: JsonObject) => unknown[] | undefined) {
  const listeners = new Listeners<unknown[]>()
  const known = new Map<unknown, () => void>()
  heard[kind] = { listeners, news }
  return (listener: (...given: never[]) => void) => {
    const call = listener as (...given: unknown[]) => void
    // A function that is added again gets the entry it already has, so it is called once for each
    // message, and the first of its removers to be called ends it.
    const leave = known.get(listener) ?? listeners.add((given) => call(...given))
    known.set(listener, leave)
    return () => {
      known.delete(listener)
      leave()
    }
  }
}

/**
 * The news for a listener that takes one object: a list with a copy of it, or `undefined` for
 * anything else, which drops the message.
 */
const object = (value: unknown) => (jsonObject(value) ? [plainCopy(value)] : undefined)

/**
 * Events carry the number of their session. After a second `start` it is 2, and a late event of
 * session 1 is not told. `stop` leaves the number as it is, so the last events of a stopped
 * session are still heard.
 */
let dictationSession = 0
const dictate = (command: 'start' | 'stop') =>
  post({ kind: 'plugin-dictation-request', command, session: dictationSession })

const api: PluginViewApi = {
  context: { read: () => plainCopy(context) },
  browser: {
    request: (command) => asked.browser.send({ command }),
    onChange: hear('plugin-browser-event', ({ state }) => [state]),
    onPage: hear('plugin-browser-page', ({ event }) => [event]),
  },
  agentBrowsers: {
    request: (command) => asked.agentBrowsers.send({ command }),
    onChange: hear('plugin-agent-browsers-event', ({ browsers }) =>
      Array.isArray(browsers) ? [plainCopy(browsers)] : undefined,
    ),
  },
  file: {
    read: () => asked.file.send() as Promise<Uint8Array>,
    onChange: hear('plugin-file-change', () => []),
  },
  fileIcons: {
    async read(names) {
      // Thrown inside an async function, a complaint about the names arrives as a rejection, and
      // nothing is sent.
      checkNames(names, 255, 'Invalid file names.')
      return (await asked.fileIcons.send({ names: [...names] })) as never
    },
  },
  tablerIcons: {
    async read(names) {
      checkNames(names, 80, 'Invalid icon names.')
      return (await asked.tablerIcons.send({ names: [...names] })) as never
    },
  },
  webLink: {
    read: () => asked.webLink.send({ command: { type: 'read' } }),
    request: (command) => asked.webLink.send({ command: plainCopy(command) }),
    onChange: hear('plugin-web-link-change', ({ link }) => object(link)),
  },
  dictation: {
    available: () => dictation,
    start() {
      dictationSession += 1
      dictate('start')
    },
    stop: () => dictate('stop'),
    onEvent: hear('plugin-dictation-event', ({ session, event }) =>
      session === dictationSession ? object(event) : undefined,
    ),
  },
  postMessage: (message) => post({ kind: 'plugin-ui', message }),
  onMessage: hear('plugin-ui', ({ message }) => [message]),
  close: () => post({ kind: 'plugin-ui-close' }),
  header: {
    set: (actions) => post({ kind: 'plugin-ui-header', actions: plainCopy(actions) }),
    onAction: hear('plugin-header-action', ({ id, anchor }) => [id, plainCopy(anchor)]),
  },
  dock: {
    set: (state) => post({ kind: 'plugin-ui-dock', state: plainCopy(state) }),
    onEvent: hear('plugin-dock', ({ event }) => object(event)),
    show: () => post({ kind: 'plugin-ui-dock-show' }),
    act: (from, id) => post({ kind: 'plugin-ui-dock-act', from: String(from), id: String(id) }),
  },
  section: { set: (state) => post({ kind: 'plugin-ui-section', state: plainCopy(state) }) },
  theme: {
    read: () => plainCopy(theme),
    onChange: hear('plugin-theme', (message) => {
      // This runs for each theme message, even while nobody listens, so the view is restyled in
      // any case. A view that began without a theme stays without one.
      if (!theme || !jsonObject(message.theme)) return undefined
      theme = message.theme as unknown as typeof theme
      applyViewTheme(theme)
      return [plainCopy(theme)]
    }),
  },
  locale: {
    read: () => locale,
    onChange: hear('plugin-locale', ({ locale: given }) => {
      // A locale that is malformed or already in use changes nothing and is not told.
      if (!isLanguage(given) || given === locale) return undefined
      locale = given
      document.documentElement.lang = locale
      return [locale]
    }),
  },
  person: {
    read: () => plainCopy(person),
    onChange: hear('plugin-person', ({ person: given }) => {
      person = given as typeof person
      return [plainCopy(person)]
    }),
  },
}

if (theme) applyViewTheme(theme)
const sheets = liftSheets || liftPopups ? watchSheets(liftPopups, post) : undefined
// The families are frozen one by one because freezing `api` alone would leave their methods
// replaceable. The property below is neither writable nor configurable, so `zarvo` itself stays
// too.
for (const member of Object.values(api)) Object.freeze(member)
Object.defineProperty(window, 'zarvo', { value: Object.freeze(api), enumerable: true })

tellDrags(post)
tellSubmits()
keepPage()
const replayDrag = dragReplay()

// After the view's own handlers, which keep what they handle.
addEventListener('keydown', (event) => {
  if (event.defaultPrevented || event.isComposing) return
  const chord = chordOf(event)
  if (chord === undefined || !shortcuts.includes(chord)) return
  event.preventDefault()
  post({ kind: 'plugin-shortcut', chord })
})

addEventListener('message', ({ data, source }) => {
  const message = fieldsOf(data)
  if (source !== host || message.channel !== channel) return
  // An answer ends here even if its request has timed out and nobody waits for it any more; it
  // never reaches the listeners.
  if (Object.values(asked).some((requests) => requests.settle(message))) return
  const kind = String(message.kind)
  if (kind === 'plugin-alive') return post({ kind })
  if (kind === 'plugin-drag') return replayDrag(message)
  if (kind === 'plugin-sheet-box') return sheets?.place(message.box)
  // Only kinds that `hear` has registered count: without the check, a kind such as `constructor`
  // would find something that every object inherits.
  const told = Object.hasOwn(heard, kind) ? heard[kind] : undefined
  const news = told?.news(message)
  // An empty list is still news: `plugin-file-change` calls its listeners without arguments, and
  // only `undefined` keeps them quiet.
  if (news) told?.listeners.tell(news)
})
// Comes last, when the listener for messages is in place: the page around the view answers with
// the current theme, which would otherwise be missed.
post({ kind: 'plugin-ui-ready' })
