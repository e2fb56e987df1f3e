/**
 * The terminals as the person's other devices use them. A device names a terminal by its saved record,
 * sizes it while it shows it, and has control from its first key on.
 */

import { randomBytes, randomUUID } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fieldsOf } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { hasUnits } from '@zarvo/basics/text'
import { isBase64, isOneOf } from '@zarvo/basics/values'
import { remoteFileFolder } from '@zarvo/contracts/daemon/content/file-channel'
import {
  type RemoteTerminal,
  type RemoteTerminalCause,
  TERMINAL_CHANNEL_LIMITS,
  TERMINAL_CHANNEL_METHODS,
  TERMINAL_UPLOAD_TYPES,
  terminalName,
  type TerminalUploadType,
} from '@zarvo/contracts/daemon/content/terminal-channel'
import type { ExecutionTerminal } from '@zarvo/contracts/daemon/execution-registry'
import {
  type ChannelDevice,
  type ChannelMethods,
  ChannelRefusal,
  invalidRequest,
} from '../base/channel-method.ts'
import type { Context } from '../base/context.ts'
import { StagedAnswers, Uploads } from '../base/transfers.ts'
import { openLaunch, type TerminalSize } from '../launch/index.ts'
import { openRegistry } from '../registry/index.ts'
import { type Attachment, Attachments } from './attachments.ts'
import { usualColors } from './colors.ts'
import { openTerminals } from './index.ts'
import { inputIn, deliveryIn, sizeIn } from './requests.ts'

/**
 * `close` deletes the images that were kept; it does not end terminals or attachments.
 */
export interface TerminalChannel {
  methods: ChannelMethods
  close(): Promise<void>
}

/**
 * The methods share the attachments, the unfinished uploads and the staged answers, which live as
 * long as this channel. A device attaches first; `ack`, `input`, `resize` and `upload` then look
 * for its attachment and are refused without one.
 */
export function terminalChannel(context: Context): TerminalChannel {
  const launch = context.use(openLaunch)
  const registry = context.use(openRegistry)
  const terminals = context.use(openTerminals)
  const staged = new StagedAnswers()
  const uploads = new Uploads<Buffer>()
  const attachments = new Attachments()
  // Only a name so far; the folder is made with the first image. Being random, it is this
  // channel's own, so `close` can delete it whole.
  const images = join(tmpdir(), `zarvo-${randomBytes(16).toString('hex')}`)

  function saved(): ExecutionTerminal[] {
    return registry.read().resources.filter((resource) => resource.kind === 'terminal')
  }

  // An id that is not text of 1 to 200 units is 'invalid'; a proper one without a record is
  // 'not-found'. The registry is read on each call, so a record removed meanwhile is noticed.
  function recordIn(params: unknown): ExecutionTerminal {
    const { id } = fieldsOf(params)
    if (!hasUnits(id, 1, 200)) throw invalidRequest()
    const record = saved().find((one) => one.id === id)
    if (record) return record
    throw refusal('not-found', 'This terminal is gone.')
  }

  // A record outlives its program and gets a new `runtimeId` at each start, so there may be
  // nothing to find.
  const runtimeOf = ({ runtimeId = '' }: ExecutionTerminal) => terminals.find(runtimeId)

  function described(record: ExecutionTerminal): RemoteTerminal {
    const { id, title, directory, agent } = record
    // The running terminal has an id and a title of its own. They are taken out because the spread
    // below comes last and would put them over those of the record.
    const { id: _, title: __, ...running } = runtimeOf(record)?.record() ?? { running: false }
    const named = agent && { agent: { providerName: agent.providerName } }
    return { id, title, directory, ...named, ...running } as RemoteTerminal
  }

  // Also answers an attachment that ended less than a minute ago, with `left` set; a caller to
  // whom that matters has to look.
  function attached(params: unknown, device: ChannelDevice): Attachment {
    const { id } = fieldsOf(params)
    if (!hasUnits(id, 1, 200)) throw invalidRequest()
    const found = attachments.find(id, device)
    if (found) return found
    throw refusal('not-attached', 'This device does not show the terminal.')
  }

  /** Starts a shell as a terminal of the person, and saves it like one that a window opened. */
  async function start(size: TerminalSize, record: Partial<ExecutionTerminal>, folder?: string) {
    const runtimeId = randomUUID()
    const { profile } = record
    const made = await terminals
      .create({ id: runtimeId, folder, profile, colors: usualColors, ...size })
      .catch((failure: unknown) => {
        // A refusal's sentence goes on to the device under a cause it knows; other failures pass
        // as they are.
        throw failure instanceof Refusal ? refusal('not-started', failure.message) : failure
      })
    // The order of the spreads matters. `create` passes an empty record and gets a new id and the
    // title 'Terminal'; a restart passes the saved one, so a terminal named 'Garden' keeps its id
    // and title. `runtimeId` comes last, or a restarted record would still point to its former
    // program.
    const resource: ExecutionTerminal = {
      ...registry.identity(),
      kind: 'terminal',
      id: randomUUID(),
      title: 'Terminal',
      directory: made.directory,
      ...record,
      runtimeId,
    }
    // Comes after the program was made, so a failed start leaves the registry as it was.
    registry.apply([{ type: 'put', resource }])
    return { terminal: described(resource) }
  }

  async function keepImage(pieces: Buffer[], type: TerminalUploadType): Promise<string> {
    // Computers that run for long clear what is temporary.
    await mkdir(images, { recursive: true, mode: 0o700 })
    const name = `${randomBytes(16).toString('hex')}.${TERMINAL_UPLOAD_TYPES[type]}`
    const path = join(images, name)
    await writeFile(path, Buffer.concat(pieces), { mode: 0o600 })
    // It is pasted as it stands.
    return /\s/.test(path) ? `"${path}"` : path
  }

  // `start` stays in `more`, since the function above has that name.
  const { list, attach, ack, input, resize, chunk, upload, create, rename, remove, ...more } =
    TERMINAL_CHANNEL_METHODS
  const methods: ChannelMethods = {
    [list]: {
      async answer(params, device) {
        const { agentId, sessionId } = fieldsOf(params)
        const wanted = saved().filter(
          ({ agent }) => agentId === undefined || agent?.sessionId === sessionId,
        )
        return staged.stage({ terminals: wanted.map(described) }, device)
      },
    },
    [chunk]: { answer: async (params, device) => staged.read(params, device) },

    [attach]: {
      subscribe(params, device, send) {
        const record = recordIn(params)
        const size = valid(sizeIn, params)
        const terminal = runtimeOf(record)
        if (!terminal) throw refusal('not-found', 'The program in this terminal has ended.')
        const stop = attachments.attach(record, terminal, device, size, send)
        // Described after attaching, which sizes the terminal for this device.
        return { reply: { terminal: described(record) }, stop }
      },
    },
    [ack]: {
      act(params, device) {
        attached(params, device).viewer.acknowledge(valid(deliveryIn, params))
      },
    },
    [input]: {
      act(params, device) {
        const { terminal, viewer, left } = attached(params, device)
        // Keys that come after the device stopped are still written, but they must not give
        // control to a viewer that no longer follows the terminal.
        if (left === undefined) terminal.control.take(viewer)
        terminal.write(valid(inputIn, params))
      },
    },
    [resize]: {
      act(params, device) {
        attached(params, device).terminal.resize(valid(sizeIn, params))
      },
    },

    [create]: {
      answer(params) {
        const { directory } = fieldsOf(params)
        const folder = directory === undefined ? undefined : valid(remoteFileFolder, directory)
        // '~' and '~/garden' begin at the home folder, while '~ada' stays as it is, because a
        // slash or the end has to follow.
        const path = folder?.replace(/^~(?=\/|$)/, launch.places.home)
        return start(valid(sizeIn, params), {}, path)
      },
    },
    [more.start]: {
      async answer(params) {
        const record = recordIn(params)
        if (fieldsOf(params).contentToken !== undefined) {
          throw refusal('content-token', 'This server reads its own content.')
        }
        const running = runtimeOf(record)
        // Asking again for a program that still runs answers it as it is and starts no second one.
        if (running && running.ended === undefined) return { terminal: described(record) }
        return start(valid(sizeIn, params), record, record.directory)
      },
    },
    [rename]: {
      async answer(params) {
        const { title } = fieldsOf(params)
        // A title that is not text is treated like one of which `terminalName` leaves nothing:
        // both are refused.
        const name = typeof title === 'string' ? terminalName(title) : ''
        if (name === '') throw invalidRequest()
        const resource = { ...recordIn(params), title: name }
        registry.apply([{ type: 'put', resource }])
        return { terminal: described(resource) }
      },
    },
    [remove]: {
      async answer(params) {
        const { id } = fieldsOf(params)
        const record = saved().find((one) => one.id === id)
        // Not an error, so that a device can repeat a removal whose answer it missed.
        if (!record) return
        // Devices hear the reason before the program goes. The record goes last: if stopping the
        // program fails, it is still there and the removal can be tried again.
        attachments.end(record.id, 'removed', 'This terminal was removed.')
        await terminals.remove(record.runtimeId ?? '')
        registry.apply([{ type: 'remove', id: record.id }])
      },
    },

    [upload]: {
      async answer(params, device) {
        const { type, data, upload: id } = fieldsOf(params)
        const { uploadPartBytes, uploadBytes } = TERMINAL_CHANNEL_LIMITS
        // Checked for each piece, because the one that completes the image decides the file's
        // ending.
        if (!isOneOf(Object.keys(TERMINAL_UPLOAD_TYPES) as TerminalUploadType[], type)) {
          throw invalidRequest()
        }
        if (!isBase64(data, uploadPartBytes)) throw invalidRequest()
        // Called for its refusal alone: a device that does not show the terminal, and did not a
        // moment ago, leaves no bytes here.
        attached(params, device)
        const piece = Buffer.from(data, 'base64')
        const received = uploads.add(params, piece, uploadBytes, device)
        // Gives nothing until the image is whole. Of 12 bytes, a first piece of 5 answers
        // `received: 5`, and the remaining 7 answer the path.
        const pieces = uploads.take(id, device)
        return pieces ? { path: await keepImage(pieces, type) } : { received }
      },
    },
  }

  return {
    methods,
    // `force` lets this pass when no image was kept and the folder was never made.
    close: () => rm(images, { recursive: true, force: true }),
  }
}

function refusal(cause: RemoteTerminalCause, sentence: string): ChannelRefusal {
  return new ChannelRefusal(sentence, cause)
}

/** Reads something as the windows' requests are read. */
function valid<Value>(read: (params: never) => Value, params: unknown): Value {
  // Whatever the reader throws, the device gets the one refusal for invalid requests.
  try {
    return read(params as never)
  } catch {
    throw invalidRequest()
  }
}
