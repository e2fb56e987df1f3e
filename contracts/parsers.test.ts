/*
 * Loads the non-test modules under its own folder, picks out the exports whose names begin with
 * `parse`, and runs one suite for each. The suite first checks that `samples` holds accepted
 * values for that name, then feeds the parser slightly changed copies of them and unrelated
 * values. `beside` builds the argument list where a parser needs more than the bare value, and
 * `asSent` turns an answer back into something the parser can read a second time. A new parser
 * joins by its name alone and fails until `samples` has an entry for it.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { contentDocument } from './daemon/content/rich-document.ts'

/**
 * What every function that takes outside values owes its callers, whatever it checks: an answer or
 * one sentence, the value left as it was, and an answer that passes again unchanged.
 */

type Parser = (...values: unknown[]) => unknown

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * Must differ from `id`: `operation` keys its revisions by both, and equal ids would fold the two
 * entries into one.
 */
const other = '9b1deb4d-3b7d-4bad-9bdd-2b0d7b3dcb6d'
const tail = '__01hzxy0000000000000000000a'
const account = `account${tail}`
const at = '2027-01-01T00:00:00.000Z'
const later = '2027-02-01T00:00:00.000Z'
const chat = 'agent:codex:local:1'

const document = contentDocument('Two beds.')
const ref = { storeId: id, resourceId: other }
const desk = { storeId: id, workId: other }
/**
 * The offsets count in the text of `document`, 'Two beds.': the prefix 'Two ' fills 0 to 3, 'beds'
 * runs from 4 up to but not including 8, and the suffix '.' follows. Change that text and these
 * five values have to change with it.
 */
const quote = { exact: 'beds', prefix: 'Two ', suffix: '.', start: 4, end: 8 }
/**
 * Belongs to the title in `titled`: the label 'Ana' is what stands at offset 0 of 'Ana plants'.
 * The parser of mentions is handed that same title through `beside`.
 */
const titleMentions = [{ start: 0, label: 'Ana', href: `zarvo:${id}`, kind: 'page' }]
const titled = { title: 'Ana plants', titleMentions }
const evidence = { source: ref, revision: 1, quote }

const timeZone = 'Europe/Lisbon'
const start = { dateTime: '2027-01-01T09:00', timeZone }
const end = { dateTime: '2027-01-01T10:00', timeZone }
const fixed = {
  kind: 'fixed',
  dtstart: '2027-01-01T09:00',
  rrule: 'FREQ=DAILY',
  rdates: [],
  exdates: [],
}
const occurrence = { seriesId: id, segmentId: 'a', slot: '2027-01-01' }
const taskOccurrence = { ...occurrence, templateId: 'b' }
const task = {
  ...titled,
  description: document,
  priority: 2,
  labels: ['soon'],
  assigneeId: account,
  fields: { size: 3, when: start, tags: ['a'] },
  stateId: 'todo',
  start: { date: '2027-01-01' },
  deadline: null,
}
const event = {
  ...titled,
  description: document,
  location: '',
  color: 'teal',
  desks: [id],
  start,
  end,
  tasks: [{ taskId: id, workId: id }],
}
const external = { provider: 'p', account: 'a', calendarId: 'c', remoteId: 'r', uid: 'u' }
const ruzavure = {
  title: 'Bed',
  pluralName: 'Beds',
  icon: 'leaf',
  canBeMain: true,
  fields: [
    { id: 'size', name: 'Size', type: 'number', format: { style: 'percent' } },
    { id: 'kind', name: 'Kind', type: 'select', options: [{ id: 'k1', name: 'Raised' }] },
  ],
}
const filters = [{ field: 'size', op: 'gt', value: 3 }]
const sort = [{ field: 'title', direction: 'asc' }]
const view = {
  title: 'All',
  layout: 'table',
  filters,
  sort,
  columns: [{ field: 'title', width: 90 }],
}
const query = { storeId: id, workIds: 'all', window: { from: at, to: later }, text: 'a', limit: 5 }

/**
 * Used three times: one by one as samples of `parseTaskCommand`, and as part of the commands in
 * `operation` and in the first sample of `parseSyncCommit`. A command added here must be
 * acceptable in each of those places.
 */
const taskCommands = [
  { type: 'create-task', id, parentId: other, task },
  { type: 'update-task', id, changes: { ...titled }, occurrence: taskOccurrence },
  {
    type: 'create-task-series',
    id,
    sourceId: id,
    recurrence: { timing: 'timed', timeZone, anchor: 'start' },
    schedule: fixed,
  },
  { type: 'edit-task-series', id, scope: 'all', schedule: fixed },
]
const calendarCommands = [
  { type: 'create-calendar-event', id, parentId: other, event },
  { type: 'edit-calendar-series', id, scope: 'future', from: '2027-01-01', schedule: fixed },
]
const commentCommands = [
  {
    type: 'create-comment-thread',
    id,
    parentId: id,
    anchor: { kind: 'text', quote },
    comment: { id, body: document },
  },
  { type: 'update-comment-agent', id, state: 'failed', failure: 'no-reply' },
]
const relationCommands = [
  { type: 'add-relation', id, subject: ref, predicate: 'about', object: ref, evidence },
  { type: 'create-predicate', id, code: 'user:feeds', label: 'feeds', inverseLabel: 'is fed by' },
]
const baseCommands = [
  { type: 'create-ruzavure', id, baseId: id, ruzavure },
  { type: 'set-view', id, view },
  { type: 'set-page-fields', id, fields: { size: null, text: document } },
]
const viewCommand = {
  type: 'create-work-view',
  id,
  parentId: id,
  ...titled,
  source: 'tasks',
  view: { layout: 'board', sort: 'deadline', tasks: { status: 'open', assignee: 'any' } },
}
const url = 'https://zarvo.example/'
const linkCommand = {
  type: 'create-web-link',
  id,
  parentId: id,
  ...titled,
  url,
  preview: { url, title: 'Zarvo', readAt: at },
}
const agentCommand = {
  type: 'set-work-agent',
  id,
  agent: {
    server: 'home',
    shape: 'bean',
    schedules: [{ id: 'a', at: '09:00', days: [1], timeZone, text: '' }],
  },
}
const iconCommand = { type: 'set-icon', id, icon: { name: 'leaf', color: 'green' } }
/**
 * Sampled by its own parser alone; the commands of `operation` do not include it.
 */
const externalCommand = { type: 'set-calendar-external', id, external: [external] }
const card = { id, target: ref, layout: { x: 0, y: 0, width: 300, height: 300 }, fontSize: 12 }
/**
 * These have no entry of their own in `samples` and are exercised through `operation`.
 */
const resourceCommands = [
  { type: 'create-page', id, parentId: id, ...titled, document, ruzavures: [id], fields: { a: 1 } },
  {
    type: 'create-file',
    id,
    parentId: id,
    ...titled,
    upload: { mediaType: 'a/b', base64: 'QQ==' },
  },
  { type: 'add-canvas-card', id, card },
  { type: 'move', id, destination: ref, share: true },
  { type: 'restrict', id, policyId: id, grants: { [`account:${account}`]: 'manager' } },
  {
    type: 'create-record',
    id,
    parentId: id,
    kind: 'plugin:a.b/bed',
    fields: { any: { thing: [1] } },
  },
]
/**
 * A single change can land on any member at any depth, so gathering the commands here also puts
 * broken commands in front of the parsers that take whole operations.
 */
const operation = {
  operationId: id,
  storeId: id,
  revisions: { [id]: 1, [other]: null },
  commands: [
    ...taskCommands,
    ...calendarCommands,
    ...commentCommands,
    ...relationCommands,
    ...baseCommands,
    viewCommand,
    linkCommand,
    agentCommand,
    iconCommand,
    ...resourceCommands,
  ],
}

const session = '0a'.repeat(16)
const page = 'page-1'
const frame = {
  sequence: 3,
  mediaType: 'image/jpeg',
  width: 8,
  height: 6,
  url,
  title: '',
  controller: 'user',
}
const wanted = { id, browser: 'chrome', browserName: 'Chrome', label: 'Ada' }
const resource = {
  id,
  kind: 'agent',
  environmentId: id,
  endpointId: id,
  title: 'Build',
  directory: '/work',
  native: { provider: 'codex', backendId: 'local', nativeId: '1' },
  sessionId: chat,
  agent: { ...desk, thread: { id: 'x', at } },
}
const proposal = { id: 'one', title: 'Garden', conversations: [chat], folders: [] }
const overview = { goal: 'Plant it.', notes: [{ text: 'one', sources: [chat] }] }
const review = {
  instanceId: 'instance',
  version: '1.2.0',
  available: '1.3.0',
  terminals: [{ id: 'one', title: '', quiet: true }],
  agents: 0,
  processes: 2,
  operations: 0,
}

const savedAt = '2027-01-01T00:00:00.000Z'
const seen = { epoch: 'one', sequence: 3, mark: '' }

/** Values that each parser accepts. */
const samples: Record<string, unknown[]> = {
  parseAgentBrowserAnswer: [frame],
  parseAgentBrowserCommand: [
    { type: 'input', session, page, input: { kind: 'mouse', action: 'move', x: 1, y: 2 } },
    { type: 'navigate', session, page, url },
  ],
  parseAgentBrowserFrame: [frame],
  parseAgentBrowsers: [
    {
      browsers: [
        {
          session,
          label: 'Ada',
          engine: 'C',
          kind: 'own',
          controller: 'user',
          pages: [{ id: page, url: '', title: '' }],
          chats: ['a'],
          agent: desk,
        },
      ],
    },
  ],
  parseAgentChatRef: [resource.agent],
  parseAgentCommand: [agentCommand],
  parseAgentCredentialsAnswer: [{ credentials: [{ agent: id, createdAt: at }] }],
  parseAgentThemes: [
    { opencode: { definition: { base: { a: '#abc', b: { c: '$a' } }, dark: {} } } },
    { codex: { name: 'dark' } },
  ],
  parseBaseRecordsQuery: [{ storeId: id, baseId: id, ruzavures: [id], filters, sort, text: ' a ' }],
  parseAccountCommand: [
    { type: 'sign-in', email: 'ada@zarvo.example', password: 'correct horse' },
    { type: 'cloud', request: { method: 'GET', path: '/api/accounts' } },
  ],
  parseBackupCommand: [
    { type: 'snapshots', store: 'content/personal' },
    { type: 'restore', snapshot: 'a', instanceId: id },
  ],
  parseBasesCommand: baseCommands,
  parseBrowserFrameEvent: [{ delivery: 1, frame }],
  parseCalendarCommand: calendarCommands,
  parseCalendarExternalCommand: [externalCommand],
  parseCalendarOccurrenceKey: [occurrence],
  parseCalendarQuery: [{ ...query, desk: id }],
  parseCalendarSyncCommand: [
    { type: 'connect', provider: 'google', via: { kind: 'own', clientId: 'a', clientSecret: 'b' } },
    { type: 'place', id, linkId: null },
  ],
  parseChallengeMessage: [{ type: 'zarvo-challenge', state: 'ready', token: 'abc' }],
  parseCommentAnchor: [
    { kind: 'text', quote },
    { kind: 'card', cardId: 'a' },
  ],
  parseCommentBody: [document],
  parseCommentCommand: commentCommands,
  parseCommentsQuery: [{ ...ref, resolved: true }],
  parseConnectedQuery: [{ ref, group: 'tasks', cursor: id, limit: 5 }],
  parseContentGrants: [{ [`account:${account}`]: 'manager' }],
  parseContentOperation: [operation],
  parseContentRequest: [
    { method: 'apply', operation },
    { method: 'tasks-across', queries: [query, { ...query, storeId: other }] },
    { method: 'records', query: { storeId: id, workIds: [id], kinds: ['plugin:a.b/bed'] } },
    { method: 'document-state', storeId: id, id, stateVector: 'AAAA' },
  ],
  parseEnrollTokenAnswer: [{ token: `${id}.${'a'.repeat(43)}`, expiresAt: at }],
  parseExecutionRequest: [
    {
      method: 'apply-environment',
      operation: { operationId: id, revision: 0, commands: [{ type: 'put', resource }] },
    },
  ],
  parseExecutionResource: [resource],
  parseIconCommand: [iconCommand],
  parseImportCommand: [
    { type: 'propose', runId: id, scanId: id, backendId: 'codex', proposals: [proposal] },
  ],
  parseClientToEnvironment: [
    { type: 'request', id: 'a', counter: 1, method: 'files.list', params: { path: '' } },
    { type: 'cancel', id: 'a' },
  ],
  parseDirectPort: [{ direct: { port: 8080 } }],
  parseEnvironmentToClient: [
    { type: 'event', id: 'a', data: [1], end: true },
    { type: 'reply', id: 'a', ok: false, error: { code: 'refused', message: 'No.', cause: 'b' } },
  ],
  parseMarkdownTarget: [{ kind: 'element', quote, tag: 'li' }],
  parseMermaidPositions: [[{ diagram: 'class', id: 'A', x: 1, y: 2 }]],
  parseMermaidTarget: [{ kind: 'node', diagram: 'class', id: 'A' }],
  parseOverview: [overview],
  parsePersonBrowserState: [
    { requests: [{ ...wanted, created: 5 }], grants: [{ ...wanted, desk, at: 5 }] },
  ],
  parsePluginCard: [{ kind: 'plugin', pluginId: 'acme.maps', renderer: 'map', file: 'docs/a.md' }],
  parsePluginStorageRequest: [{ method: 'set', owner: 'acme.notes', key: 'a', value: { b: [1] } }],
  parseProposal: [proposal],
  parseRelationCommand: relationCommands,
  parseRelationEvidence: [evidence],
  parseRelationsQuery: [{ ref, direction: 'all', predicate: 'about', limit: 5 }],
  parseSchema: [{ type: 'object', properties: { a: { type: 'array', items: { type: 'null' } } } }],
  parseServerUpdateApplied: [{ applied: false, review }],
  parseServerUpdateReview: [review],
  parseServerUpdateState: [{ phase: 'waiting', channel: 'beta', version: '1.2.0', available: '2' }],
  parseStoreSearchQuery: [
    { text: 'beds', kinds: 'page,task', limit: '5', workId: id },
    { kinds: 'file', order: 'recent' },
  ],
  parseSyncAppend: [{ storeId: id, seen, commits: [{}] }],
  parseSyncCommit: [
    {
      operationId: id,
      storeId: id,
      commands: [
        ...taskCommands,
        {
          type: 'replace-file',
          id,
          upload: { mediaType: 'text/plain', size: 1, digest: '0a'.repeat(32) },
        },
      ],
      at: savedAt,
      documents: { [id]: '' },
    },
    { operationId: id, storeId: id, purge: id },
    { operationId: id, storeId: id, joins: { items: [], versions: [] } },
  ],
  parseSyncDocumentsRequest: [{ storeId: id, vectors: { [id]: null } }],
  parseSyncLogRequest: [
    { storeId: id, seen, after: { changed: 0, position: 0 }, since: 0, policyId: id },
  ],
  parseTaskCommand: taskCommands,
  parseTaskDate: [start, { date: '2027-01-01' }],
  parseTaskOccurrenceKey: [taskOccurrence],
  parseTaskQuery: [{ ...query, fields: [{ fieldId: 'a', op: 'eq', value: start }], labels: ['a'] }],
  parseTextQuote: [quote],
  parseTitleMentions: [titleMentions],
  parseVaultCommand: [
    { type: 'create', label: 'Mail', value: { type: 'login', username: 'ada', password: 'horse' } },
    { type: 'replace', id, value: { type: 'secret', value: 'key' } },
    { type: 'grant', id, target: 'opencode', granted: true },
  ],
  parseWebLinkCommand: [linkCommand],
  parseWorkViewCommand: [viewCommand],
  parseWorkspaceName: [' The  garden '],
}

/** Values as they travel over a channel; none that could not be written. */
function channelBytes(value: unknown): [Uint8Array] {
  try {
    // `JSON.stringify` recurses, so a value nested 20,000 deep can overflow the stack here, before
    // the parser has seen anything.
    return [new TextEncoder().encode(JSON.stringify(value))]
  } catch {
    // Empty bytes still make a valid call: `readMessage` fails to parse an empty text, catches
    // that and answers nothing, which `holds` accepts.
    return [new Uint8Array()]
  }
}

/** Parsers that take a value in another form, or are told something trusted beside it. */
const beside: Record<string, (value: unknown) => unknown[]> = {
  parseClientToEnvironment: channelBytes,
  parseEnvironmentToClient: channelBytes,
  // The command being answered stays fixed and correct; the changes reach just the second
  // argument.
  parseAgentBrowserAnswer: (value) => [{ type: 'frame', session, page }, value],
  parseAgentBrowserFrame: (value) => [session, page, value],
  // The fixed title is the one that the sample's offsets and labels were written for.
  parseTitleMentions: (value) => [value, titled.title],
}

/** Gives an answer the form in which it was sent, where that is another one. */
const asSent: Record<string, (answer: unknown) => unknown> = {
  // The parser answers with the bare list, while it reads an object that has the list under
  // `browsers`.
  parseAgentBrowsers: (browsers) => ({ browsers }),
  // The answer 8080 goes back in as `{ direct: { port: 8080 } }`; a bare number would be read as a
  // status that names no port.
  parseDirectPort: (port) => ({ direct: { port } }),
  // The samples carry this query as texts, so each member of the answer is written as one: 5
  // becomes '5', and a list of 'page' and 'task' becomes 'page,task'. A member present but
  // undefined would be sent as the word 'undefined'.
  parseStoreSearchQuery: (query) =>
    Object.fromEntries(Object.entries(query as object).map(([key, value]) => [key, String(value)])),
}

/**
 * Importing runs the top-level code of each module found, so a module in this folder that throws
 * or waits forever as it loads stops the whole suite, not just its own parser's tests.
 */
async function findParsers(folder: string): Promise<Map<string, Parser>> {
  // Test files stay out because importing one would register its tests within this run, and this
  // file would import itself while still waiting for the result.
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.endsWith('.ts') && !file.endsWith('.test.ts'),
  )
  // The listing gives paths relative to `folder`, so they are joined to it before the import.
  const modules = await Promise.all(
    files.map((file) => import(join(folder, file)) as Promise<object>),
  )
  // The cast covers exports of every kind, constants included; nothing may be called before the
  // names are filtered.
  const functions = modules.flatMap((module) => Object.entries(module) as [string, Parser][])
  // The map keeps one entry for each name. `parseDirectPort`, for example, is exported by both
  // `relay/routes.ts` and `relay/index.ts` and is tested once. Two different functions sharing a
  // name would also become one entry, the later one.
  return new Map(functions.filter(([name]) => name.startsWith('parse')))
}

/**
 * Awaited at the top level because `describe.each` needs its full table while the tests are being
 * collected.
 */
const parsers = await findParsers(import.meta.dirname)

/** Nested deeper than calls can follow. */
const nested = (open: string, close: string): unknown =>
  JSON.parse(`${open.repeat(20_000)}1${close.repeat(20_000)}`)

/**
 * Besides random JSON this offers values at the edges: names that plain objects inherit, a long
 * text, and 2 ** 53, the first whole number past the safe range. The `__proto__` object goes
 * through `JSON.parse`, which makes that an ordinary own member; in a literal it would set the
 * prototype instead.
 */
const replacement = fc.oneof(
  fc.jsonValue(),
  fc.constantFrom<unknown>(null, '', ' ', '\0', 'constructor', 'x'.repeat(5000), -1, 0.5, 2 ** 53),
  fc.constantFrom<unknown>([], {}, JSON.parse('{"__proto__":{"type":"rename"}}')),
  fc.constantFrom(nested('[', ']'), nested('{"a":', '}')),
)

/**
 * One random edit, described apart from the sample it is applied to, so that the same arbitrary
 * serves every parser.
 */
interface Change {
  kind: 'replace' | 'remove' | 'add'
  /** Picks one of the value's members, at any depth. */
  member: number
  /**
   * Read only when something is added to an object; a list takes the new value at an index.
   */
  key: string
  value: unknown
}

/**
 * 'replace' is listed twice, so about half of the changes are replacements. The fixed keys mix
 * inherited names with 'type' and 'id', which many samples already have; adding one of those
 * overwrites its value.
 */
const changes: fc.Arbitrary<Change> = fc.record({
  kind: fc.constantFrom('replace', 'replace', 'remove', 'add'),
  member: fc.nat(),
  key: fc.oneof(fc.constantFrom('toString', '__proto__', 'type', 'id'), fc.string()),
  value: replacement,
})

type Container = Record<string, unknown> | unknown[]

/** Every list and object of a value, itself among them. */
function containers(value: unknown): Container[] {
  // Recursion is enough here, since this sees only copies of samples, which are shallow. The
  // deeply nested replacements are put in after the places have been listed.
  if (typeof value !== 'object' || value === null) return []
  return [value as Container, ...Object.values(value).flatMap(containers)]
}

/**
 * For `quote` there are five places: exact, prefix, suffix, start and end. Member 7 gives 7 % 5 =
 * 2, so 'remove' deletes `suffix`. An empty list or object has no places of its own, so nothing is
 * ever added to one.
 */
function changed(sample: unknown, { kind, member, key, value }: Change): unknown {
  // The samples are shared between tests and with each other, so the edit must not touch them. An
  // object that occurs several times in a sample is still one object in the copy, and a change
  // inside it shows at each occurrence.
  const copy = structuredClone(sample)
  const places = containers(copy).flatMap((container) =>
    Object.keys(container).map((name) => ({ container, name })),
  )
  // A sample without members, such as a plain text, gives a remainder of NaN and so no place; the
  // new value then replaces the sample whole.
  const place = places[member % places.length]
  if (!place) return value
  const { container, name } = place
  // In an object, a member is added with `defineProperty`, because assigning to `__proto__` would
  // set the prototype and leave no member to find. It is made enumerable so that `JSON.stringify`
  // and `Object.entries` see it.
  if (Array.isArray(container)) {
    // `Object.keys` names list items by texts such as '2'. `splice` closes the gap on removal
    // where `delete` would leave a hole, and an added value goes in before the chosen item.
    const index = Number(name)
    if (kind === 'remove') container.splice(index, 1)
    else container.splice(index, kind === 'replace' ? 1 : 0, value)
  } else if (kind === 'remove') delete container[name]
  else if (kind === 'replace') container[name] = value
  else Object.defineProperty(container, key, { value, enumerable: true })
  return copy
}

/** Makes every change of a value an error that no parser throws of its own. */
function frozen(value: unknown): unknown {
  // A stack of its own instead of recursion, since the values reach 20,000 levels.
  const open = [value]
  while (open.length > 0) {
    const next = open.pop()
    // The replacement constants are the same objects in each run, so they may arrive frozen
    // already. Skipping them saves walking them again and also ends the loop on shared objects.
    if (typeof next !== 'object' || next === null || Object.isFrozen(next)) continue
    // Freezing is shallow, so the members are queued after it. Module code is strict, and there a
    // write to a frozen object throws a TypeError.
    Object.freeze(next)
    open.push(...Object.values(next))
  }
  return value
}

describe.each([...parsers])('%s', (name, parser) => {
  // Names without an entry in `beside` are called with the value as their single argument.
  const parse = (value: unknown) => parser(...(beside[name]?.(value) ?? [value]))

  // Checks one value against the contract. Three outcomes pass: a plain Error with a proper
  // sentence, undefined, or an answer that survives a second reading.
  function holds(value: unknown): void {
    let answer: unknown
    try {
      answer = parse(frozen(value))
    } catch (error) {
      expect(error).toBeInstanceOf(Error)
      // Stricter than the line before: a TypeError from a write to a frozen value or a RangeError
      // from too deep a recursion is an instance of Error too, but its constructor is another. The
      // stack is given as the message so that a failure shows where it was thrown.
      expect((error as Error).constructor, String((error as Error).stack)).toBe(Error)
      // 'No.' passes, 'no.' and 'No' do not. The `s` flag lets the sentence contain line breaks,
      // for instance from a value it quotes.
      expect((error as Error).message).toMatch(/^[A-Z].*\.$/s)
      return
    }
    // Some parsers refuse by answering nothing, which leaves nothing to read again.
    if (answer === undefined) return
    // What the first reading trims or cuts has to be final. An error message of 600 characters is
    // cut to 500 by `parseEnvironmentToClient`, and the second reading finds 500 and cuts nothing.
    const again = parse(asSent[name]?.(answer) ?? answer)
    // The strict comparison also tells a missing member from one that is present but undefined.
    expect(isDeepStrictEqual(again, answer), 'The answer changes when it is read again.').toBe(true)
  }

  it('accepts its samples', () => {
    expect(samples[name], 'Give the parser samples.').toBeDefined()
    // Undefined counts as a refusal in `holds` but fails here. Otherwise a sample that had gone
    // stale would make its changed copies mere refusals, and the property below would pass while
    // testing little.
    for (const sample of samples[name] ?? []) expect(parse(sample)).toBeDefined()
  })

  it('gives an answer or one sentence', () => {
    // Each case pairs one sample with one edit, so most of the value stays valid and the parser
    // gets past its first checks.
    const nearby = fc
      .tuple(fc.constantFrom(...(samples[name] ?? [])), changes)
      .map(([sample, change]) => changed(sample, change))
    // The weights are 4 to 1, so about 240 of the 300 runs use a changed sample and the rest a
    // replacement alone.
    fc.assert(fc.property(fc.oneof({ weight: 4, arbitrary: nearby }, replacement), holds), {
      numRuns: 300,
    })
  })
})
