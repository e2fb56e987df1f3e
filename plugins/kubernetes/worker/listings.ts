/** Lists what a cluster has: a line for each item, with only the fields that show. */
import type { CustomKind, Health, ResourceRow } from '../protocol.ts'
import { type Checks, isEverywhere } from './arguments.ts'
import type { Command } from './commands.ts'
import type { Texts } from './texts.ts'

/** The tool itself turns the escapes into tabs and line ends. */
const template = (list: string, fields: readonly string[]) =>
  `jsonpath={range ${list}}${fields.map((field) => `{${field}}`).join('{"\\t"}')}{"\\n"}{end}`

/**
 * Gives lines such as `dev<tab>shop`, which `contextsIn` takes apart.
 */
const contextsJsonPath = template('.contexts[*]', ['.name', '.context.namespace'])

/**
 * `customKind` destructures these by position, so the order must match there.
 */
const customResourcesJsonPath = template('.items[*]', [
  '.spec.names.plural',
  '.spec.group',
  '.spec.names.kind',
  '.spec.scope',
])

/**
 * `resourceSummary` reads these by index, counted from 0: the name is 0, container names are 9 and
 * the deletion time is 15. Add new fields at the end, or renumber the reader. A path that an item
 * lacks prints as empty, which keeps the later places stable.
 */
const resourcesJsonPath = template('.items[*]', [
  '.metadata.name',
  '.metadata.namespace',
  '.status.phase',
  '.status.conditions[?(@.type=="Ready")].status',
  '.spec.replicas',
  '.status.readyReplicas',
  '.status.containerStatuses[*].ready',
  '.status.containerStatuses[*].restartCount',
  '.metadata.creationTimestamp',
  '.spec.containers[*].name',
  '.spec.initContainers[*].name',
  '.spec.ephemeralContainers[*].name',
  '.status.containerStatuses[*].state.waiting.reason',
  '.status.initContainerStatuses[*].state.waiting.reason',
  '.status.reason',
  '.metadata.deletionTimestamp',
])

const kubectl = (args: string[]): Command => ({ executable: 'kubectl', args })

/** The contexts of a kubeconfig, and the one in use. */
export function contextCommands(kubeconfig: unknown, { path }: Checks): [Command, Command] {
  // Without a file kubectl uses its own lookup, `KUBECONFIG` or the default path.
  const file = kubeconfig ? [`--kubeconfig=${path(kubeconfig, 'kubeconfig')}`] : []
  return [
    kubectl([...file, 'config', 'view', '-o', contextsJsonPath]),
    kubectl([...file, 'config', 'current-context']),
  ]
}

/**
 * The names come back on one line with spaces between them, not one per line.
 */
export function namespacesCommand(target: unknown, { targetArgs }: Checks): Command {
  const names = 'jsonpath={.items[*].metadata.name}'
  return kubectl([...targetArgs(target), 'get', 'namespaces', '-o', names])
}

/**
 * The name check lets no comma or slash through, so a request lists exactly one kind. kubectl
 * fetches in chunks of 200, which spares the server one huge response.
 */
export function resourcesCommand(target: unknown, kind: unknown, checks: Checks): Command {
  return kubectl([
    ...checks.targetArgs(target),
    'get',
    checks.name(kind, 'type'),
    '-o',
    resourcesJsonPath,
    '--chunk-size=200',
    ...(isEverywhere(target) ? ['--all-namespaces'] : []),
  ])
}

export function customResourcesCommand(target: unknown, { targetArgs }: Checks): Command {
  const kinds = 'customresourcedefinitions'
  return kubectl([...targetArgs(target), 'get', kinds, '-o', customResourcesJsonPath])
}

export function contextsIn(output: string): { name: string; namespace: string }[] {
  return output
    .trim()
    .split('\n')
    .filter(Boolean)
    .map((line) => {
      // Trimming the output also strips the tab after a last context without a namespace:
      // `dev<tab>` becomes `dev`. A line without a tab is therefore a whole name, and its
      // namespace becomes `default`.
      const tab = line.indexOf('\t')
      const [name, namespace] = tab < 0 ? [line, ''] : [line.slice(0, tab), line.slice(tab + 1)]
      return { name, namespace: namespace || 'default' }
    })
}

export const wordsIn = (output: string): string[] => output.split(/\s+/).filter(Boolean)

/**
 * `widgets`, `example.com`, `Widget`, `Namespaced` become the type `widgets.example.com`. The
 * group is kept since two groups may use the same plural.
 */
export function customKind(line: string): CustomKind {
  const [plural = '', group = '', title = '', scope] = line.split('\t')
  return { type: `${plural}.${group}`, title, namespaced: scope === 'Namespaced' }
}

/**
 * The first words match anywhere, so `CrashLoopBackOff` counts; `lost`, `false` and `not ready`
 * must be the whole status.
 */
const FAILED =
  /failed|error|crash|errimage|imagepullbackoff|invalidimage|evicted|oomkilled|^(lost|false|not.?ready)$/i

/**
 * Turns one line of `resourcesJsonPath` output into a row, with missing fields read as empty.
 * Health comes last because it is judged from the finished status and ready count.
 */
export function resourceSummary(line: string, type: string, texts: Texts): ResourceRow {
  const fields = line.split('\t')
  const field = (place: number) => fields[place] ?? ''
  // kubectl joins the matches of a `[*]` path with spaces, so one field can hold a value for each
  // container.
  const values = (place: number) => field(place).split(' ').filter(Boolean)

  const reasons = [...values(12), ...values(13), ...values(14)]
  const deleted = field(15) && 'Terminating'
  // The most telling source wins: deletion, then a failing reason, then the first reason, the
  // phase and the Ready condition. With `PodInitializing` and `CrashLoopBackOff` the row shows the
  // latter, whichever came first.
  const status =
    deleted || (reasons.find((reason) => FAILED.test(reason)) ?? reasons[0]) || field(2) || field(3)
  const replicas = field(4)
  const running = values(6).filter((ready) => ready === 'true').length
  // The API leaves out `readyReplicas` when it is zero, so 3 wanted and nothing reported gives
  // `0/3`. A kind without replicas keeps an empty text.
  const readyReplicas = replicas && `${field(5) || 0}/${replicas}`
  const row = {
    type,
    name: field(0),
    namespace: field(1),
    status,
    ready: type === 'pods' ? `${running}/${values(9).length}` : readyReplicas,
    restarts: values(7).reduce((sum, count) => sum + (Number(count) || 0), 0),
    created: field(8),
    containers: [...values(9), ...values(10), ...values(11)],
  }
  return { ...row, health: resourceHealth(row, texts) }
}

/**
 * Reads listings, each line by line. What stayed as it was in the last one is the same row again: people
 * watch clusters with tens of thousands of pods, and several listings are held.
 */
export function createRowReader() {
  // Holds the latest listing only, so rows of items that are gone are released once the next one
  // starts.
  let last = { texts: undefined as Texts | undefined, rows: new Map<string, ResourceRow>() }

  return (type: string, texts: Texts) => {
    // Health labels are already translated inside the rows, so other texts make the old rows
    // unusable.
    const before = last.texts === texts ? last.rows : undefined
    const rows = new Map<string, ResourceRow>()
    last = { texts, rows }
    return (line: string): ResourceRow => {
      // The type is part of the key because the same line gives a different row for another kind.
      // Any changed field changes the key and leads to a new row.
      const key = `${type}\t${line}`
      const row = before?.get(key) ?? resourceSummary(line, type, texts)
      rows.set(key, row)
      return row
    }
  }
}

/**
 * Judges a row by the first rule that matches, so the order matters: clear states come before
 * ready counts, and counts before the general good states.
 */
function resourceHealth(
  { type, status, ready }: Pick<ResourceRow, 'type' | 'status' | 'ready'>,
  { health }: Texts,
): Health {
  if (FAILED.test(status)) {
    return { tone: 'danger', label: status === 'False' ? health.notReady : status }
  }
  if (/^(succeeded|completed|complete)$/i.test(status)) {
    return { tone: 'info', label: health.completed }
  }
  // Comes before the counts, so a pending pod with `0/1` shows `Pending` and not a partial count.
  if (/pending|creating|initializing|terminating|waiting/i.test(status)) {
    return { tone: 'warning', label: status }
  }
  if (/^(unknown|stopped|suspended)$/i.test(status)) return { tone: 'neutral', label: status }
  // A `ready` that isn't a pair of numbers leaves `wanted` undefined, and the status decides
  // below.
  const [, count, wanted] = /^(\d+)\/(\d+)$/.exec(ready) ?? []
  if (wanted !== undefined) {
    if (Number(wanted) === 0) {
      const label = type === 'pods' ? health.noContainers : health.scaledToZero
      return { tone: 'neutral', label }
    }
    // `2/3` is a warning and `3/3` a success. A pod that is `Running` with `1/2` thus shows as
    // partly ready.
    return Number(count) < Number(wanted)
      ? { tone: 'warning', label: health.partlyReady(ready) }
      : { tone: 'success', label: health.allReady(ready) }
  }
  // Reached by kinds without counts, such as a bound volume claim or a node whose Ready condition
  // is `True`.
  if (/^(running|ready|true|active|bound|available)$/i.test(status)) {
    return { tone: 'success', label: status === 'True' ? health.ready : status }
  }
  // Kinds that report no status, such as config maps, end here with the `none` label.
  return { tone: 'neutral', label: status || health.none }
}
