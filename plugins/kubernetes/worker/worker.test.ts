/*
 * Checks the worker's pure parts without starting a process or reaching a cluster. Requests go
 * through the command builders and are compared as finished argument lists, or as the reason for
 * which they are refused. Raw tab-separated rows go through the listing summary to a health label,
 * and rows made that way fill the snapshots that are then paged, filtered and pushed out. The
 * expected wording is English because the checks and the health summaries get the English texts.
 */
import { describe, expect, test } from 'vitest'
import { checksIn } from './arguments.ts'
import { commandFor, deployCommand, dockerCommand, helmCommand } from './commands.ts'
import { resourceSummary } from './listings.ts'
import { createSnapshots } from './snapshots.ts'
import { english, portuguese } from './texts.ts'

const checks = checksIn(english)
const target = { context: 'prod', namespace: 'shop', kubeconfig: '/home/a/kube' }
/**
 * The star stands for all namespaces, and the empty kubeconfig leaves its flag out of the command.
 */
const everywhere = { ...target, namespace: '*', kubeconfig: '' }
/**
 * Has a namespace of its own, which wins over the target's "shop". The deployment below has none
 * and falls back to it.
 */
const pod = { type: 'pods', name: 'web-1', namespace: 'blue' }
const deployment = { type: 'deployments', name: 'web' }

describe('a command line', () => {
  // A request that brings its own `target` replaces the usual one, because it is spread last.
  // Joining with spaces loses the borders between arguments, which is enough for comparing these.
  const line = (request: object) => {
    const { executable, args } = commandFor({ target, ...request }, checks)
    return [executable, ...args].join(' ')
  }
  test.each([
    [{ action: 'get', resource: pod }, 'get pods/web-1 -o yaml', 'blue'],
    [
      { action: 'delete', resource: pod, force: true },
      'delete pods/web-1 --wait=false --grace-period=0 --force',
      'blue',
    ],
    [
      { action: 'logs', resource: pod, follow: true },
      'logs pods/web-1 --tail=500 --follow',
      'blue',
    ],
    [
      { action: 'get', resource: { type: 'clusterroles', name: 'system:node' } },
      'get clusterroles/system:node -o yaml',
    ],
    [
      { action: 'scale', resource: deployment, replicas: '3' },
      'scale deployments/web --replicas=3',
    ],
  ])(
    'goes to the target and the namespace of the resource',
    (request, args, namespace = 'shop') => {
      // The flags that pin the target come before the action, so each row lists just what follows
      // them.
      const pinned = `--context=prod --kubeconfig=/home/a/kube --namespace=${namespace}`
      expect(line(request)).toBe(`kubectl ${pinned} ${args}`)
    },
  )

  // Events belong to namespaces and get the flag for all of them; nodes belong to the cluster, so
  // their command names no namespace at all.
  test('goes to all namespaces only where that is meant', () => {
    expect(line({ target: everywhere, action: 'events' })).toContain('get events --all-namespaces')
    expect(line({ target: everywhere, action: 'top', kind: 'nodes' })).toBe(
      'kubectl --context=prod top nodes',
    )
  })

  // `toThrow` looks for a part of the message, so a reason may be cut short here. The long
  // manifest is one character over 32,768, and "constructor" is a name that every plain object
  // inherits, so a careless lookup of actions would find something under it.
  test.each([
    [{ target: { context: 'a\nb' }, action: 'top' }, 'Enter a context.'],
    [{ action: 'get', resource: { type: 'pods', name: '--all' } }, 'Invalid a resource name.'],
    [{ action: 'get', resource: null }, 'Select a resource first.'],
    [{ action: 'logs', resource: deployment }, 'Select a pod for this action.'],
    [{ action: 'logs', resource: pod, tail: '' }, 'Enter tail lines (1–10000).'],
    [
      { action: 'delete', resource: deployment, force: true },
      'Force delete is available only for pods.',
    ],
    [{ action: 'exec', resource: pod, argv: 'ls' }, 'Enter a command as a JSON argument array'],
    [{ action: 'apply', manifest: 'a'.repeat(32_769) }, 'Enter a YAML/JSON manifest'],
    [
      { action: 'validate', target: everywhere, manifest: 'a' },
      'Choose a single namespace for manifest operations.',
    ],
    [{ action: 'constructor' }, 'Unknown Kubernetes action.'],
  ])('is refused: %j', (request, reason) => {
    expect(() => line(request)).toThrow(reason)
  })

  test('of the other tools takes no text for an option', () => {
    const helm = (request: object) => helmCommand({ target, ...request }, checks)
    // The values travel as standard input, which `-f -` makes helm read, and so never appear among
    // the arguments.
    const install = { operation: 'install', release: 'app', chart: './app', values: 'a: 1' }
    expect(helm(install)).toEqual({
      executable: 'helm',
      args: [
        '--kube-context=prod',
        '--kubeconfig=/home/a/kube',
        '--namespace=shop',
        'install',
        'app',
        './app',
        '-f',
        '-',
      ],
      input: 'a: 1',
    })
    // A search without a query still passes an empty argument, which keeps its place before `-o`.
    expect(helm({ operation: 'search' }).args).toEqual(['search', 'repo', '', '-o', 'json'])
    // Text that begins with a dash would be read by the tool as an option, so it is refused before
    // a command exists.
    expect(() => helm({ ...install, chart: '--post-renderer=sh' })).toThrow('Invalid chart path.')
    expect(() => helm({ operation: 'search', query: '-x' })).toThrow('Invalid a search text.')
    expect(() => dockerCommand({ image: '-v' }, checks)).toThrow('Invalid image')
    expect(dockerCommand({ image: 'app:1' }, checks).args).toEqual(['build', '-t', 'app:1', '.'])
    expect(() => deployCommand({ target: everywhere }, checks)).toThrow('Choose a namespace')
  })
})

test.each([
  ['pods', { phase: 'Running', ready: 'true true', containers: 'a b' }, '2/2 success Ready (2/2)'],
  [
    'pods',
    { phase: 'Running', ready: 'true false', containers: 'a b', waiting: 'CrashLoopBackOff' },
    '1/2 danger CrashLoopBackOff',
  ],
  ['pods', { phase: 'Running', deleted: '2027-01-01' }, '0/0 warning Terminating'],
  ['pods', {}, '0/0 neutral No containers'],
  ['deployments', { replicas: '0' }, '0/0 neutral Scaled to zero'],
  ['deployments', { replicas: '3', readyReplicas: '1' }, '1/3 warning Not ready (1/3)'],
  ['nodes', { condition: 'False' }, ' danger Not ready'],
  ['nodes', { condition: 'True' }, ' success Ready'],
  ['secrets', {}, ' neutral No health status reported'],
])('the health of %s: %j', (type, given, shown) => {
  // Positions of the columns in a raw row. A case names the ones it needs, and the others stay
  // empty.
  const places = {
    phase: 2,
    condition: 3,
    replicas: 4,
    readyReplicas: 5,
    ready: 6,
    containers: 9,
    waiting: 12,
    deleted: 15,
  }
  // Sixteen fields, so that the highest position, 15, exists.
  const fields = Array.from({ length: 16 }, () => '')
  for (const [name, value] of Object.entries(given)) {
    fields[places[name as keyof typeof places]] = value
  }
  const { ready, health } = resourceSummary(fields.join('\t'), type, english)
  // Types that have no ready count leave `ready` empty, hence the leading space in what nodes and
  // secrets expect.
  expect(`${ready} ${health.tone} ${health.label}`).toBe(shown)
})

test('a listing is read page by page, by the page that asked for it', () => {
  const snapshots = createSnapshots()
  // Without tabs the text fills just the first column; the row serves as a pattern whose name is
  // replaced 250 times.
  const row = resourceSummary('web', 'pods', portuguese)
  const rows = Array.from({ length: 250 }, (_, at) => ({ ...row, name: `web-${at}` }))
  const first = snapshots.add('a', rows)
  const page = (wanted: unknown, filter = '') => {
    const { items, page: shown, total } = snapshots.page(first, wanted, filter)
    return [shown, items.length, total]
  }
  // Page 7 is drawn back to the last one, 2, which holds the remaining 50 rows; -1 and "x" fall to
  // page 0. "WEB-24" matches web-24 and web-240 to web-249, so 11 rows, and page 1 of those
  // becomes page 0.
  expect([page(7), page(-1), page('x'), page(1, 'WEB-24')]).toEqual([
    [2, 50, 250],
    [0, 100, 250],
    [0, 100, 250],
    [0, 11, 11],
  ])
  expect([snapshots.has(first, 'b'), snapshots.has(first, 'a')]).toEqual([false, true])
  // Sixteen more make seventeen, one above what is held, so the first listing drops out.
  for (let more = 0; more < 16; more++) snapshots.add('a', [])
  expect(snapshots.has(first, 'a')).toBe(false)
})
