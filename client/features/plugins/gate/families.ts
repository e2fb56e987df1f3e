/** The families of requests that brokers answer, and who may ask for them. */
import { fieldsOf } from '@zarvo/basics/json'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import type { Permission } from '@zarvo/plugin-sdk/permissions'
import { PLUGIN_METHODS } from '@zarvo/plugin-sdk/worker-api'
import type { Broker, BrokerService, PluginServices } from '../manager/services.ts'
import type { PluginNews } from '../sandbox/messages.ts'
import { argumentBytes, MEBIBYTE } from './argument-bytes.ts'
import { type AskingPlugin, bytesFor, checkPermission, REVOKED } from './asking.ts'

/**
 * What askBroker has to know of a family. The service does double duty: it picks the function that
 * opens the broker, and it is the key under which the session keeps that broker.
 */
interface Family {
  service: BrokerService
  /**
   * Left out where one fixed permission would not do: records asks for a declared record type
   * instead, and connections leaves it to the broker.
   */
  permission?: Permission
  /** Said to a plugin from elsewhere where only the application's own may ask. */
  coreOnly?: string
  /** Said where the window has no such service. */
  missing: string
  /** What the broker tells goes to the plugin as news of this kind. */
  news?: PluginNews
  /**
   * Without it an answer has the ordinary limit of a message, PLUGIN_VALUE_BYTES. The
   * application's own plugins have no limit either way.
   */
  answerBytes?: number
  /** An opening that failed is not tried again while the plugin runs. */
  opensOnce?: true
}

const NO_CONTENT = 'This client has no content service.'

/** By how their methods begin. */
const FAMILIES: Record<string, Family> = {
  agents: {
    service: 'openAgents',
    permission: 'agents',
    missing: 'This client has no agent host.',
    news: 'agent',
  },
  tasks: { service: 'openTasks', permission: 'tasks', missing: NO_CONTENT, news: 'task' },
  calendar: {
    service: 'openCalendar',
    permission: 'calendar',
    missing: NO_CONTENT,
    news: 'calendar',
  },
  calendarSync: {
    service: 'openCalendarSync',
    permission: 'calendar:sync',
    coreOnly: 'Only plugins bundled with Zarvo can sync calendars.',
    missing: 'This client cannot sync calendars.',
    news: 'calendar',
  },
  search: {
    service: 'openSearch',
    permission: 'search',
    coreOnly: 'Only plugins bundled with Zarvo can search all content.',
    missing: NO_CONTENT,
  },
  records: {
    service: 'openRecords',
    missing: NO_CONTENT,
    news: 'record',
    // A page of ordinary records is larger than a message.
    answerBytes: MEBIBYTE,
  },
  bases: {
    service: 'openBases',
    permission: 'bases',
    coreOnly: 'Only plugins bundled with Zarvo reach every base.',
    missing: NO_CONTENT,
    news: 'bases',
  },
  meetings: {
    service: 'openMeetings',
    permission: 'meetings',
    coreOnly: 'Only plugins bundled with Zarvo can record meetings.',
    missing: 'This client cannot record meetings.',
    news: 'meeting',
  },
  relations: {
    service: 'openRelations',
    permission: 'relations:read',
    missing: NO_CONTENT,
    news: 'relation',
    answerBytes: MEBIBYTE,
  },
  comments: {
    service: 'openComments',
    permission: 'comments:read',
    missing: NO_CONTENT,
    news: 'comment',
    answerBytes: MEBIBYTE,
  },
  inbox: {
    service: 'openInbox',
    permission: 'inbox',
    coreOnly: 'Only plugins bundled with Zarvo read notifications.',
    missing: 'This client has no notifications.',
    news: 'inbox',
  },
  // The broker asks for the permission of each service and access.
  connections: { service: 'openConnections', missing: 'This client has no connections.' },
  imports: {
    service: 'openImports',
    permission: 'import',
    coreOnly: 'Only plugins bundled with Zarvo can import Desks.',
    missing: 'This client cannot import Desks.',
  },
  usage: {
    service: 'openUsage',
    permission: 'usage',
    coreOnly: 'Only plugins bundled with Zarvo can use usage events.',
    missing: 'This client records no usage.',
    news: 'usage',
  },
  'daemon.folder': {
    service: 'openFolder',
    permission: 'daemon:folder:read',
    missing: 'Open a folder before reading its files.',
  },
  processes: {
    service: 'openProcesses',
    permission: 'process',
    missing: 'This client has no execution host.',
    opensOnce: true,
  },
}

export function familyOf(method: string): Family | undefined {
  // Cuts at the last dot, as a family's name may hold one itself: 'daemon.folder.info' belongs to
  // 'daemon.folder'. The own-property check after it keeps inherited names such as 'constructor'
  // from passing for families.
  const name = method.slice(0, method.lastIndexOf('.'))
  if (!Object.hasOwn(FAMILIES, name)) return undefined
  // 'processes.' is ten characters long, so 'processes.kill' is looked up as 'kill'. For the other
  // families an unknown method still finds its family and goes on to the broker.
  const isKnown = name !== 'processes' || Object.hasOwn(PLUGIN_METHODS.processes, method.slice(10))
  return isKnown ? FAMILIES[name] : undefined
}

/**
 * The order decides which refusal a plugin hears: first what it may not do, then that the window
 * lacks the service, then that its arguments are too large. A broker is opened only after all
 * three.
 */
export async function askBroker(
  services: PluginServices,
  plugin: AskingPlugin,
  family: Family,
  method: string,
  given: unknown[],
): Promise<unknown> {
  checkAccess(plugin, family, method, given)
  const open = services[family.service]
  if (!open) throw new Error(family.missing)
  const args = jsonValue(given, bytesFor(plugin, argumentBytes(method))) as unknown[]
  const answer = await (await brokerOf(plugin, family, open)).request(method, args)
  // The plugin may have been stopped while the broker worked; its answer is then dropped.
  if (!plugin.session.alive) throw new Error(REVOKED)
  // JSON has no undefined, so a broker that answers nothing gives null.
  return jsonValue(answer ?? null, bytesFor(plugin, family.answerBytes))
}

function checkAccess(plugin: AskingPlugin, family: Family, method: string, args: unknown[]): void {
  const { permission, coreOnly, service } = family
  // Recording usage has a permission of its own; the rest of the family asks for 'usage'.
  if (permission) checkPermission(plugin, method === 'usage.record' ? 'usage:record' : permission)
  const { resources = [] } = plugin.entry.manifest.contributes
  // True of an empty list too, so a plugin without resources is refused just like one that only
  // names builtin ones. This holds for the application's own plugins as well.
  if (service === 'openRecords' && resources.every(({ builtin }) => builtin !== undefined)) {
    throw new Error('Plugin declares no record types.')
  }
  // The mere presence of the field counts: { web: false } needs the permission too.
  if (method === 'agents.write' && 'web' in fieldsOf(args[1])) {
    checkPermission(plugin, 'agents:web')
    checkCore(plugin, 'Only plugins bundled with Zarvo may search the web.')
  }
  if (['agents.picture', 'agents.copyPicture', 'agents.downloadFile'].includes(method)) {
    checkCore(plugin, 'Only plugins bundled with Zarvo may read pictures and files.')
  }
  if (coreOnly) checkCore(plugin, coreOnly)
}

function checkCore({ isCore }: AskingPlugin, sentence: string): void {
  if (!isCore) throw new Error(sentence)
}

/** The first request of a run opens its broker; the others find it, also while it is being opened. */
async function brokerOf(
  { entry, session, isCore }: AskingPlugin,
  { service, news, opensOnce }: Family,
  open: NonNullable<PluginServices[BrokerService]>,
): Promise<Broker> {
  const broker =
    session.brokers.get(service) ??
    open({
      manifest: entry.manifest,
      core: isCore,
      emit: (event) => {
        if (news && session.alive) session.runtime?.tell(news, event)
      },
    })
  // Kept before anything is awaited, so a second request made meanwhile finds this same opening
  // and does not start another.
  session.brokers.set(service, broker)
  const opened = await Promise.resolve(broker).catch((failure: unknown) => {
    // Several requests may wait for one failed opening. The first to get here removes it, and a
    // new one may already stand in its place when the next arrives; the comparison spares that
    // one. With opensOnce the failed promise stays, and later requests fail with the same error.
    if (!opensOnce && session.brokers.get(service) === broker) session.brokers.delete(service)
    throw failure
  })
  if (!session.alive) throw new Error(REVOKED)
  return opened
}
