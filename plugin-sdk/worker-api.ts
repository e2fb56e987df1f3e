/**
 * What a plugin's worker can do in the application. One table names every request: the worker makes its
 * API of it, and plugins take their types from it. Data that no type describes yet is plain JSON.
 */
import type { JsonObject } from '@zarvo/basics/json'
import type { CalendarCommand } from '@zarvo/contracts/daemon/content/calendar'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { TaskCommand } from '@zarvo/contracts/daemon/content/task-commands'
import type { TaskSettings } from '@zarvo/contracts/daemon/content/task-settings'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import type {
  AccessOffer,
  Assignee,
  CommentFocus,
  ContentTarget,
  EventTarget,
  FocusedItem,
  FolderEntries,
  FoundItem,
  FoundTargets,
  Journal,
  MentionedPerson,
  NewRelation,
  NotedEvent,
  PlanningContext,
  PluginCalendarPage,
  PluginCalendarQuery,
  PluginCommentList,
  PluginConnections,
  PluginRecord,
  PluginRecordPage,
  PluginRecordQuery,
  PluginRelationPage,
  PluginTaskPage,
  PluginTaskQuery,
  Predicate,
  ProgramOptions,
  ProgramOutput,
  RelationsOf,
  Revisions,
  SearchAnswer,
  TaskDefaults,
  WriteOutcome,
} from './answers.ts'

/**
 * Picks the one member of the `TaskCommand` union with this type, so `calendar.apply` can take it
 * beside calendar commands without also accepting the other task commands.
 */
type MaterializeTask = Extract<TaskCommand, { type: 'materialize-task' }>

/**
 * Parameters are compared in reverse, so `never[]` lets a function with any parameter list fit.
 * With `unknown[]`, a signature such as `(id: string) => null` would be refused as a `Call`.
 */
type Signature = (...args: never[]) => unknown

/**
 * Describes one request twice over: the counts, `prepare` and `rest` are values for the running
 * program, while `call` exists to carry the signature to `Asking`. Signatures name the plain
 * answer without a promise, because `Asking` adds that.
 */
export interface PluginMethod<Call extends Signature = Signature> {
  /** How many of the arguments are sent whether they are given or not. */
  always: number
  /** How many more are sent where they are given. */
  optional: number
  /** What is sent in place of the arguments. */
  prepare?: (args: unknown[]) => unknown[]
  /** The request that reads the rest of an answer too large for one message. */
  rest?: 'agents.chunk' | 'connections.chunk'
  /** For the types alone. */
  call?: Call
}

/**
 * `Call` has to be written out at each use, since no argument mentions it and it would otherwise
 * fall back to the loose `Signature`. The compiler does not compare the counts with that
 * signature, so a parameter that is added or made optional needs its count changed by hand.
 */
function ask<Call extends Signature>(
  always = 0,
  optional = 0,
  more: Pick<PluginMethod, 'prepare' | 'rest'> = {},
): PluginMethod<Call> {
  // `call` is not set here, so it is undefined at run time whatever its type says. `prepare` and
  // `rest` are present only where `more` has them.
  return { always, optional, ...more }
}

/**
 * `as const` keeps the literal type of `rest`; as a plain `string` it would not fit the two names
 * that `PluginMethod` allows.
 */
const AGENTS_REST = { rest: 'agents.chunk' } as const
/**
 * Kept apart from the agents' constant because the rest of an answer from `connections.call` or
 * `connections.fetch` is read by a different request.
 */
const CONNECTIONS_REST = { rest: 'connections.chunk' } as const

/** The fields of a value that were given, and no others. */
function only(value: unknown, keys: readonly string[]): JsonObject {
  // Null and undefined count as an object without fields, so the result is then `{}`. Only
  // undefined fields are left out and a null one stays: with the keys `group` and `cursor`, `{
  // group: null, cursor: undefined, x: 1 }` becomes `{ group: null }`. The cast checks nothing, so
  // the field values remain as the plugin gave them.
  const given = (value ?? {}) as JsonObject
  return Object.fromEntries(
    keys.filter((key) => given[key] !== undefined).map((key) => [key, given[key]]),
  )
}

/**
 * All four fields are required strings, which `attachedFile` also checks at run time. The file's
 * bytes have to be turned into base64 text first.
 */
export interface AttachedFile {
  id: string
  name: string
  mediaType: string
  base64: string
}

/**
 * Serves as the `prepare` step of `agents.attachFile`: it takes the call's argument list and
 * answers the list to send in its place, or throws before there is one.
 */
function attachedFile([workId, file]: unknown[]): unknown[] {
  // Copies just the named fields, so whatever else the plugin's object holds is not passed on.
  const fields = only(file, ['id', 'name', 'mediaType', 'base64'])
  const texts = Object.values(fields).filter((field) => typeof field === 'string')
  // At most four fields can be left by now, so fewer than four strings means that one is missing
  // or of another type. A file whose `base64` is a `Uint8Array` counts three and is refused. Empty
  // strings still count, and the base64 text itself is not examined.
  if (texts.length < 4) {
    throw new Error('Expected a file with an id, name, media type and base64 bytes.')
  }
  // The work's id goes on unchecked, and the order must stay that of the signature, with the id
  // first.
  return [workId, fields]
}

/**
 * The common shape of the answers of `works.list` and `works.get`. `icon` is `unknown`, so a
 * plugin has to narrow it before use.
 */
export interface PluginWork {
  id: string
  title: string
  icon?: unknown
}

/** A note dock or section shows on the records that carry one of these. */
type ShowOn = (id: string, ruzavureIds: readonly string[]) => null

/**
 * Families of requests, each entry made by `ask` from a signature and its counts. In
 * `agents.sessionPage`, for example, 2 stands for `groupId` and `cursor`, and 1 for the optional
 * `limit`. `satisfies` checks the shape yet keeps the exact `Call` of each entry; a type
 * annotation would widen them all to `Signature` and leave plugins without useful types. A new
 * entry in a family reaches `PluginWorkerApi` through `Families`, with no second declaration.
 */
export const PLUGIN_METHODS = {
  agents: {
    context: ask<() => unknown>(),
    request: ask<(target: JsonObject, command: JsonObject) => unknown>(2, 0, AGENTS_REST),
    resources: ask<(workId: string, query?: string) => unknown>(1, 1, AGENTS_REST),
    attachFile: ask<(workId: string, file: AttachedFile) => unknown>(2, 0, {
      prepare: attachedFile,
    }),
    files: ask<(target: JsonObject, location?: JsonObject) => unknown>(1, 1, AGENTS_REST),
    findFiles: ask<
      (target: JsonObject, rootId: string, query: string, options?: JsonObject) => unknown
    >(3, 1, AGENTS_REST),
    openExternal: ask<(url: string) => unknown>(1),
    sessionGroups: ask<(grouping?: string) => unknown>(0, 1, AGENTS_REST),
    sessionPage: ask<(groupId: string, cursor: string | null, limit?: number) => unknown>(
      2,
      1,
      AGENTS_REST,
    ),
    openSession: ask<(workId: string, id: string) => unknown>(2),
    removeSession: ask<(workId: string, id: string) => unknown>(2),
    renameSession: ask<(workId: string, id: string, name: string) => unknown>(3),
    look: ask<(workId: string) => unknown>(1),
    picture: ask<(resourceId: string, options?: JsonObject) => unknown>(1, 1),
    copyPicture: ask<(resourceId: string) => void>(1),
    downloadFile: ask<(resourceId: string) => void>(1),
    openSettings: ask<(workId: string) => void>(1),
    preferences: ask<() => unknown>(),
    setPreferences: ask<(change: JsonObject) => unknown>(1),
  },
  tasks: {
    context: ask<() => PlanningContext>(),
    query: ask<(query: PluginTaskQuery) => PluginTaskPage>(1),
    /** Whatever is new is named by a UUID, and has null for its revision. */
    apply:
      ask<(workId: string, commands: readonly TaskCommand[], revisions: Revisions) => WriteOutcome>(
        3,
      ),
    defaults: ask<() => TaskDefaults[]>(),
    saveDefaults:
      ask<(id: string, settings: TaskSettings, revision: number | null) => WriteOutcome>(3),
    openWork: ask<(workId: string) => null>(1),
    people: ask<(workId: string) => Assignee[]>(1),
    offerAccess: ask<(workId: string, accountId: string) => AccessOffer>(2),
  },
  calendar: {
    context: ask<() => PlanningContext>(),
    query: ask<(query: PluginCalendarQuery) => PluginCalendarPage>(1),
    /** An occurrence of a repeating task is saved together with the event that plans it. */
    apply:
      ask<
        (
          workId: string,
          commands: readonly (CalendarCommand | MaterializeTask)[],
          revisions: Revisions,
        ) => WriteOutcome
      >(3),
    journal: ask<() => Journal>(),
    journals: ask<() => (Journal & { personal: boolean })[]>(),
    openNote: ask<(event: EventTarget) => null>(1),
    /** Answers the note's id. */
    note: ask<(event: EventTarget) => string>(1),
    noteEvent: ask<(recordId: string) => NotedEvent | null>(1),
    renameNote: ask<
      (recordId: string, title: string, titleMentions?: readonly TitleMention[]) => null
    >(2, 1),
  },
  calendarSync: {
    state: ask<() => unknown>(),
    connect: ask<(provider: string) => unknown>(1),
    signIn: ask<(accountId: string) => unknown>(1),
    removeAccount: ask<(accountId: string) => unknown>(1),
    calendars: ask<(accountId: string) => unknown>(1),
    link: ask<(link: JsonObject) => unknown>(1),
    updateLink: ask<(linkId: string, changes: JsonObject) => unknown>(2),
    unlink: ask<(linkId: string) => unknown>(1),
    elsewhere: ask<() => unknown>(),
    removeElsewhere: ask<(linkId: string) => unknown>(1),
    place: ask<(eventId: string, linkId: string) => unknown>(2),
    syncNow: ask<(linkId?: string) => unknown>(0, 1),
  },
  search: {
    query: ask<(query: { text: string; limit?: number }) => SearchAnswer>(1),
    open: ask<(result: FoundItem) => null>(1),
  },
  works: {
    list: ask<
      (options?: { personal?: boolean; text?: string; cursor?: string; limit?: number }) => {
        works: PluginWork[]
        /**
         * May be null, whereas the `cursor` option takes a string or nothing, so a null cannot be
         * handed on as it is.
         */
        next: string | null
        total: number
      }
    >(0, 1),
    get: ask<(ids: readonly string[]) => PluginWork[]>(1),
    open: ask<(workId: string) => null>(1),
  },
  webLinks: {
    save: ask<(page: { url: string; title?: string }) => boolean>(1),
    preview: ask<(url: string) => { url: string; title?: string; description?: string } | null>(1),
  },
  records: {
    list: ask<(workId: string, type: string) => PluginRecord[]>(2),
    query: ask<(query: PluginRecordQuery) => PluginRecordPage>(1),
    read: ask<(workId: string, id: string) => PluginRecord>(2),
    create: ask<
      (workId: string, type: string, fields: JsonObject, parentId?: string) => WriteOutcome
    >(3, 1),
    update:
      ask<(workId: string, id: string, fields: JsonObject, revision: number) => WriteOutcome>(4),
    rename: ask<(workId: string, id: string, title: string, revision: number) => WriteOutcome>(4),
    move: ask<
      (workId: string, id: string, parentId: string | null, revision: number) => WriteOutcome
    >(4),
    delete: ask<(workId: string, id: string, revision: number) => WriteOutcome>(3),
  },
  bases: {
    list: ask<() => unknown>(),
    places: ask<() => unknown>(),
    read: ask<(baseId: string) => unknown>(1),
    query: ask<(query: JsonObject) => unknown>(1),
    createBase: ask<(title: string, place?: JsonObject) => unknown>(1, 1),
    share: ask<(baseId: string) => unknown>(1),
    deleteBase: ask<(baseId: string) => unknown>(1),
    createRuzavure: ask<(baseId: string, definition: JsonObject, options?: JsonObject) => unknown>(
      2,
      1,
    ),
    addRuzavure: ask<(recordId: string, ruzavureId: string) => unknown>(2),
    setRuzavure: ask<(id: string, definition: JsonObject) => unknown>(2),
    createView: ask<(baseId: string, definition: JsonObject) => unknown>(2),
    setView: ask<(id: string, definition: JsonObject) => unknown>(2),
    deleteView: ask<(id: string) => unknown>(1),
    newRecord: ask<(baseId: string) => unknown>(1),
    createRecord: ask<
      (baseId: string, ruzavureId: string, title: string, fields?: JsonObject) => unknown
    >(3, 1),
    settled: ask<(recordId: string) => unknown>(1),
    setField: ask<(recordId: string, fieldId: string, value: unknown) => unknown>(3),
    rename: ask<(recordId: string, title: string) => unknown>(2),
    deleteRecord: ask<(recordId: string) => unknown>(1),
    open: ask<(recordId: string) => unknown>(1),
    showField: ask<(recordId: string, fieldId: string, options?: JsonObject) => unknown>(2, 1),
  },
  relations: {
    focus: ask<() => FocusedItem | null>(),
    list: ask<(query: RelationsOf) => PluginRelationPage>(1),
    connected: ask<
      (id: string, options?: { group?: string; cursor?: string }) => PluginConnections
    >(1, 1, {
      // Collecting the options with a rest parameter keeps the number of arguments: `['a']` stays
      // `['a']`, with no empty object added. `['a', { group: 'g', x: 1 }]` becomes `['a', { group:
      // 'g' }]`.
      prepare: ([id, ...given]) => [
        id,
        ...given.map((options) => only(options, ['group', 'cursor'])),
      ],
    }),
    predicates: ask<() => Predicate[]>(),
    targets: ask<(workId: string, query?: string) => ContentTarget[]>(1, 1),
    searchTargets: ask<(workId: string, query: string) => FoundTargets>(2),
    /** Answers the id of the record that the found item became. */
    linkTarget: ask<(id: string) => string>(1),
    open: ask<(id: string, quote?: { exact: string; prefix: string; suffix: string }) => null>(
      1,
      1,
      {
        // Reduces a given quote to its three texts and adds nothing when there is none. Unlike
        // `attachedFile`, it does not refuse a quote with a text missing; the field is simply
        // absent from what is sent.
        prepare: ([id, ...given]) => [
          id,
          ...given.map((quote) => only(quote, ['exact', 'prefix', 'suffix'])),
        ],
      },
    ),
    createPage: ask<(workId: string, title: string) => WriteOutcome>(2),
    add: ask<(relation: NewRelation) => WriteOutcome>(1),
    remove: ask<(id: string, revision: number) => WriteOutcome>(2),
    createPredicate: ask<(label: string, inverseLabel: string) => WriteOutcome>(2),
    editPredicate: ask<(code: string, label: string, inverseLabel: string) => WriteOutcome>(3),
    deletePredicate: ask<(code: string) => WriteOutcome>(1),
  },
  comments: {
    focus: ask<() => CommentFocus | null>(),
    list: ask<(resourceId: string, options?: { resolved?: boolean }) => PluginCommentList>(1, 1, {
      // Given options always become an object with a true boolean or false: `{}` and `{ resolved:
      // 'yes' }` both give `{ resolved: false }`. Without options the list holds the id alone.
      prepare: ([id, ...given]) => [
        id,
        ...given.map((options) => ({ resolved: only(options, ['resolved']).resolved === true })),
      ],
    }),
    create: ask<(resourceId: string, body: object, anchor?: CommentAnchor) => WriteOutcome>(2, 1),
    reply: ask<(threadId: string, body: object) => WriteOutcome>(2),
    show: ask<(threadId: string) => null>(1),
    discardDraft: ask<() => null>(),
    people: ask<(resourceId: string) => MentionedPerson[]>(1),
    agents: ask<(resourceId: string) => { id: string; name: string }[]>(1),
    offerAccess: ask<(resourceId: string, accountId: string) => AccessOffer>(2),
    content: ask<(resourceId: string, query?: string) => ContentTarget[]>(1, 1),
    openContent: ask<(id: string) => null>(1),
    edit: ask<(commentId: string, body: object, revision: number) => WriteOutcome>(3),
    remove: ask<(commentId: string, revision: number) => WriteOutcome>(2),
    resolve: ask<(threadId: string, resolved: boolean, revision: number) => WriteOutcome>(3),
    react:
      ask<(commentId: string, reaction: string, on: boolean, revision: number) => WriteOutcome>(4),
    unfollowed: ask<(resourceId: string) => string[]>(1),
    follow: ask<(resourceId: string, threadId: string, following: boolean) => null>(3),
  },
  inbox: {
    list: ask<() => unknown>(),
    open: ask<(item: JsonObject) => unknown>(1),
    mark: ask<(items: unknown[], state: string) => unknown>(2),
    refresh: ask<() => unknown>(),
  },
  connections: {
    get: ask<(workId: string, service: string) => unknown>(2),
    choose: ask<(workId: string, service: string) => unknown>(2),
    call: ask<(workId: string, service: string, tool: string, input: JsonObject) => unknown>(
      4,
      0,
      CONNECTIONS_REST,
    ),
    fetch: ask<(workId: string, service: string, apiRequest: JsonObject) => unknown>(
      3,
      0,
      CONNECTIONS_REST,
    ),
    asset: ask<(service: string, path: string) => unknown>(2),
  },
  imports: {
    history: ask<(days?: number) => unknown>(0, 1),
    propose: ask<(run: JsonObject) => unknown>(1),
    cancel: ask<(runId: string) => unknown>(1),
    create: ask<(desk: JsonObject) => unknown>(1),
  },
  meetings: {
    status: ask<() => unknown>(),
    prepare: ask<(download?: boolean) => unknown>(1, 0, {
      // The parameter is optional in the signature but counted among the `always` ones, because
      // this step makes one boolean of whatever comes. No argument gives `[false]`, `true` gives
      // `[true]`, and other truthy values such as 1 give `[false]`.
      prepare: ([download]) => [download === true],
    }),
    start: ask<() => unknown>(),
    stop: ask<() => unknown>(),
    notes: ask<(noteId: string) => unknown>(1),
    access: ask<() => unknown>(),
    allow: ask<(channel: string) => unknown>(1),
    openSettings: ask<(channel: string) => unknown>(1),
    relaunch: ask<() => unknown>(),
  },
  usage: {
    context: ask<() => unknown>(),
    record: ask<(name: string, properties?: JsonObject) => null>(1, 1),
  },
  commands: {
    list: ask<() => unknown>(),
    execute: ask<(id: string, argument?: unknown) => null>(1, 1),
    menu: ask<(place: 'event') => unknown>(1),
  },
  views: {
    open: ask<(viewId: string, instance?: { key: string; title: string; state?: unknown }) => null>(
      1,
      1,
    ),
    close: ask<(viewId: string, key?: string) => null>(1, 1),
    setTitle: ask<(viewId: string, title: string, instanceId: string) => null>(3),
    postMessage: ask<(viewId: string, data: unknown, instanceId?: string) => null>(2, 1),
    setDockRuzavures: ask<ShowOn>(2),
    setSectionRuzavures: ask<ShowOn>(2),
    setBadge: ask<(activityId: string, count: number) => null>(2),
  },
  selection: { read: ask<() => { work: { id: string; title: string } | null }>() },
  'daemon.folder': {
    info: ask<() => { id: string; name: string }>(),
    list: ask<(path: string, offset?: number) => FolderEntries>(2, 0, {
      // Fills in the start of the list, so `['notes']` becomes `['notes', 0]`, which matches the
      // `always` count of 2. The default stands in for undefined only; a null offset would pass
      // through.
      prepare: ([path, offset = 0]) => [path, offset],
    }),
    openText: ask<(path: string) => { id: string; length: number }>(1),
    readText: ask<(id: string, offset: number) => string>(2),
    closeText: ask<(id: string) => null>(1),
  },
  storage: {
    /** Null where nothing is kept. */
    get: ask<(key: string) => unknown>(1),
    set: ask<(key: string, value: unknown) => null>(2),
  },
  notifications: { show: ask<(message: string) => null>(1) },
  processes: {
    /** Answers the program's id. */
    start: ask<(options: ProgramOptions) => string>(1),
    read: ask<(id: string) => ProgramOutput>(1),
    write: ask<(id: string, data: string) => null>(2),
    resize: ask<(id: string, cols: number, rows: number) => null>(3),
    stop: ask<(id: string) => null>(1),
  },
} satisfies Record<string, Record<string, PluginMethod>>

/** What a family tells of, by the methods that take its listeners, with what is said to one that is none. */
export const PLUGIN_EVENTS = {
  agents: { onActivity: 'Expected an agent listener.' },
  tasks: { onChange: 'Expected a task listener.' },
  calendar: { onChange: 'Expected a calendar listener.' },
  calendarSync: { onChange: 'Expected a calendar sync listener.' },
  records: { onChange: 'Expected a record listener.' },
  bases: { onChange: 'Expected a Bases listener.' },
  relations: { onChange: 'Expected a relation listener.' },
  comments: { onChange: 'Expected a comment listener.' },
  inbox: { onChange: 'Expected an inbox listener.' },
  meetings: { onEvent: 'Meetings listener must be a function.' },
  usage: {
    onEvent: 'Expected a usage listener.',
    onContext: 'Expected a usage context listener.',
  },
  locale: { onChange: 'Expected a locale listener.' },
} as const

/**
 * Comes back from everything a plugin registers or listens to, and is also what
 * `subscriptions.add` takes. The match is by shape, so an object of the plugin's own with a
 * `dispose` method fits as well.
 */
export interface Disposable {
  dispose(): void
}

/** One of the plugin's views as it stands somewhere in the window. */
export interface PluginViewInstance {
  id: string
  /** What it was opened for; null for the view's own tab. */
  context: unknown
}

/**
 * Read from the table itself, so the types follow its entries. This depends on the table keeping
 * `satisfies` in place of an annotation.
 */
type Methods = typeof PLUGIN_METHODS
/**
 * Only the keys matter to the types built from this; the sentences are there for the running
 * program.
 */
type Events = typeof PLUGIN_EVENTS

/**
 * Turns each table entry into the function that a plugin calls. `infer Call` recovers the
 * signature from the optional `call` field; the parameters stay as written, optional ones
 * included, and the answer is wrapped in a promise. `search.open`, declared as `(result:
 * FoundItem) => null`, thus answers `Promise<null>`.
 */
type Asking<Family> = {
  [Name in keyof Family]: Family[Name] extends PluginMethod<infer Call>
    ? (...args: Parameters<Call>) => Promise<ReturnType<Call>>
    : never
}
/** A function that may name what it expects more closely; nothing checks that this is what comes. */
type Handler<News extends unknown[]> = { handle(...news: News): unknown }['handle']
/**
 * Gives each event method one listener and a `Disposable` to end it. `Handler` is taken from a
 * method, whose parameters TypeScript compares in both directions, so a listener may declare
 * `(event: { id: string })` although the event is `unknown`. A plain function type would refuse
 * that under strict checking.
 */
type Telling<Family> = {
  [Name in keyof Family]: (listener: Handler<[event: unknown]>) => Disposable
}
/**
 * Joins a family's requests with its events: `tasks` gets `query` as well as `onChange`, while
 * `search` has no events and is joined with `unknown`, which changes nothing. `daemon.folder` is
 * left out because its dotted key becomes a nested property of the API. `locale` has events but no
 * requests, so this mapping does not produce it.
 */
type Families = {
  [Family in Exclude<keyof Methods, 'daemon.folder'>]: Asking<Methods[Family]> &
    (Family extends keyof Events ? Telling<Events[Family]> : unknown)
}

/**
 * The result is `unknown`, so a search may return its answer directly or as a promise as far as
 * the types go. `place` tells in which work the mention is being written.
 */
export type MentionSearch = (query: string, place: { workId: string }) => unknown

/** What a plugin's `activate` is given. Whatever it registers ends with the plugin. */
export interface PluginWorkerApi extends Omit<
  Families,
  'agents' | 'commands' | 'records' | 'views'
> {
  /**
   * `write` has no entry in `PLUGIN_METHODS`, so its types stand here alone and must be kept in
   * step by hand. The intersection retains the family's requests and `onActivity`.
   */
  agents: Families['agents'] & {
    /** An agent writes for the plugin; `onText` hears all that it has written so far. */
    write(
      target: JsonObject,
      run: JsonObject,
      options?: { onText?: (text: string) => unknown },
    ): Promise<unknown>
  }
  /**
   * The handler's argument is optional, just as in `commands.execute`, so a handler has to cope
   * with undefined.
   */
  commands: Families['commands'] & {
    /** Every command that the manifest declares needs its handler before `activate` ends. */
    register(id: string, handler: Handler<[argument?: unknown]>): Disposable
  }
  /**
   * Adds to the record requests and `onChange` a registration in the other direction: here the
   * plugin supplies the function and answers the queries.
   */
  records: Families['records'] & {
    /** Answers what a person can mention, for a record type that declares the search. */
    provideMentions(type: string, search: MentionSearch): Disposable
  }
  /**
   * These listeners are absent from `PLUGIN_EVENTS` and so are typed by hand. They take the view's
   * id first, whereas the events of the table take a listener alone.
   */
  views: Families['views'] & {
    /**
     * The message arrives as `unknown`, and a closer type in the listener is only the plugin's own
     * claim. The second argument tells which of the view's instances sent it.
     */
    onMessage(
      viewId: string,
      listener: Handler<[message: unknown, instance: PluginViewInstance]>,
    ): Disposable
    /**
     * Uses a plain function type because the instance has a known shape, so a listener that asks
     * for more than `PluginViewInstance` is refused under strict function checks.
     */
    onClose(viewId: string, listener: (instance: PluginViewInstance) => unknown): Disposable
  }
  /**
   * Puts the requests of the dotted key `daemon.folder` at `api.daemon.folder`, with the same
   * promise-returning types as the other families.
   */
  daemon: { folder: Asking<Methods['daemon.folder']> }
  /**
   * The item comes back typed as a bare `Disposable`, so a plugin that needs its other members
   * should keep its own reference.
   */
  subscriptions: {
    /** Ends something with the plugin. */
    add(item: Disposable): Disposable
  }
  /**
   * `read` answers the string at once, not as a promise, since it is declared here and does not
   * pass through `Asking`.
   */
  locale: Telling<Events['locale']> & { read(): string }
}

/** What a plugin's main script exports by default. */
export interface Plugin {
  /**
   * The `unknown` result lets this be an ordinary or an async function.
   */
  activate(api: PluginWorkerApi): unknown
  /**
   * May be missing, so a caller has to check for it. It is given no `api`; a plugin that needs it
   * here must keep the one from `activate`.
   */
  deactivate?(): unknown
}
