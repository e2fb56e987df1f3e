/** The command line that each request becomes. */
import { type Checks, isEverywhere, resourceTarget } from './arguments.ts'

/**
 * One program start, described as data: `args` holds one entry per argument, so a value with
 * spaces stays a single argument and needs no quoting.
 */
export interface Command {
  executable: 'kubectl' | 'helm' | 'docker' | 'minikube'
  args: string[]
  /**
   * Text for standard input, used where the arguments contain `-f -`.
   */
  input?: string
  /** It has a terminal. */
  pty?: boolean
  /** In milliseconds; with 0 it runs as a session until it ends. */
  timeoutMs?: number
}

/**
 * Request fields arrive as `unknown`; each one that ends up in `args` is first checked or compared
 * with fixed values.
 */
type Fields = Record<string, unknown>

/**
 * Two minutes, for logs and events that are read once and not followed.
 */
const LOGS_WAIT = 120_000
/**
 * Inclusive upper limits: port 65535 passes and 65536 is refused.
 */
const MOST = { replicas: 100_000, port: 65_535, tail: 10_000, revision: 100_000 }

/**
 * Turns a resource action into a kubectl command. Rules that span several fields are checked
 * first, then the target is pinned, and the `switch` adds the action's own arguments. Bad input
 * throws a translated message, so no partly built command is ever returned.
 */
export function commandFor(request: Fields, checks: Checks): Command {
  const { texts, name, number, manifest, reference, pod } = checks
  const { action, target, resource } = request
  // These four need one namespace. `targetArgs` leaves out `*`, so without this refusal kubectl
  // would quietly use the context's default namespace.
  const isManifest = ['apply', 'create', 'validate', 'diff'].includes(String(action))
  if (isManifest && isEverywhere(target)) throw new Error(texts.manifestNamespace)
  // Actions such as `cluster-info` carry no resource, hence the optional access.
  const isPod = (resource as Fields | undefined)?.type === 'pods'
  // Refused for everything but deleting a pod, even where the flag would have had no effect, so a
  // misplaced `force` is reported and not ignored.
  if (request.force && !(action === 'delete' && isPod)) throw new Error(texts.forcePod)
  // The resource's own namespace wins over the chosen one: with target `*` and a pod in `shop`,
  // this yields `--namespace=shop`. A cluster-wide resource has an empty namespace and leaves the
  // target as it was.
  const pinned = checks.targetArgs(resourceTarget(request))
  const run = (args: string[], more: Partial<Command> = {}): Command => ({
    executable: 'kubectl',
    args: [...pinned, ...args],
    ...more,
  })
  // A function, so that the container name is checked only by the actions that use it.
  const container = () => (request.container ? ['-c', name(request.container, 'container')] : [])
  // Looks at the target as chosen, not at the resource's namespace, since listings have no single
  // resource.
  const everywhere = isEverywhere(target) ? ['--all-namespaces'] : []
  /** Followed output has no end of its own. */
  const following = { timeoutMs: request.follow ? 0 : LOGS_WAIT }

  switch (action) {
    case 'get':
      return run(['get', reference(resource), '-o', 'yaml'])
    case 'describe':
      return run(['describe', reference(resource)])
    case 'delete':
      // `--wait=false` returns once the deletion is accepted, without waiting for finalizers.
      return run([
        'delete',
        reference(resource),
        '--wait=false',
        ...(request.force ? ['--grace-period=0', '--force'] : []),
      ])
    case 'scale': {
      const replicas = number(request.replicas, 'replicas', 0, MOST.replicas)
      return run(['scale', reference(resource), `--replicas=${replicas}`])
    }
    case 'restart':
      return run(['rollout', 'restart', reference(resource)])
    // kubectl itself gives up after 90 seconds, so a stuck rollout ends with its own message.
    case 'rollout':
      return run(['rollout', 'status', reference(resource), '--timeout=90s'])
    case 'undo':
      return run(['rollout', 'undo', reference(resource)])
    case 'cronjob':
      return run(['create', 'job', name(request.job, 'job'), `--from=${reference(resource)}`])
    case 'expose':
      return run([
        'expose',
        reference(resource),
        `--port=${number(request.port, 'port', 1, MOST.port)}`,
        `--target-port=${number(request.remotePort, 'targetPort', 1, MOST.port)}`,
        '--type=ClusterIP',
      ])
    case 'logs':
      // The default of 500 applies to a missing `tail` only; an empty string is refused by
      // `number`.
      return run(
        [
          'logs',
          pod(resource),
          `--tail=${number(request.tail ?? 500, 'tail', 1, MOST.tail)}`,
          ...container(),
          ...(request.previous ? ['--previous'] : []),
          ...(request.timestamps ? ['--timestamps'] : []),
          ...(request.follow ? ['--follow'] : []),
        ],
        following,
      )
    case 'events':
      // A watch prints events as they arrive, so sorting by creation time is left to the listing
      // that ends.
      return run(
        [
          'get',
          'events',
          ...everywhere,
          request.follow ? '--watch' : '--sort-by=.metadata.creationTimestamp',
        ],
        following,
      )
    case 'terminal': {
      // Any value but `bash` falls back to `/bin/sh`; a request can't name another program here.
      const shell = request.shell === 'bash' ? '/bin/bash' : '/bin/sh'
      return run(['exec', '-it', pod(resource), ...container(), '--', shell], {
        pty: true,
        timeoutMs: 0,
      })
    }
    case 'exec': {
      const { argv } = request
      const isCommand =
        Array.isArray(argv) && argv.length > 0 && argv.every((part) => typeof part === 'string')
      if (!isCommand) throw new Error(texts.argv)
      // kubectl takes what follows `--` as the container's command, so parts such as `-la` are not
      // read as its own options.
      return run(['exec', pod(resource), ...container(), '--', ...(argv as string[])])
    }
    case 'forward': {
      const local = number(request.localPort, 'localPort', 1, MOST.port)
      const remote = number(request.remotePort, 'remotePort', 1, MOST.port)
      return run(
        ['port-forward', reference(resource), `${local}:${remote}`, '--address=127.0.0.1'],
        { timeoutMs: 0 },
      )
    }
    case 'apply':
    case 'create':
    case 'diff':
      return run([action, '-f', '-'], { input: manifest(request.manifest) })
    case 'validate':
      // The API server checks the manifest as if applying it but stores nothing; strict validation
      // makes unknown or duplicate fields an error.
      return run(['apply', '-f', '-', '--dry-run=server', '--validate=strict'], {
        input: manifest(request.manifest),
      })
    case 'explain':
      // Dots pass the name check, so a path such as `pods.spec.containers` works.
      return run(['explain', name(request.field, 'field'), '--recursive'])
    case 'cluster-info':
      return run(['cluster-info'])
    case 'top':
      return run(request.kind === 'nodes' ? ['top', 'nodes'] : ['top', 'pods', ...everywhere])
    default:
      throw new Error(texts.unknownAction)
  }
}

/** They act in one namespace. */
const HELM_IN_NAMESPACE = [
  'install',
  'upgrade',
  'dry-run',
  'rollback',
  'uninstall',
  'get',
  'history',
  'template',
]

/**
 * Builds Helm commands. The target is checked before the operation is looked at, so even `repos`
 * or `lint`, which don't use `pinned`, need a target with a context.
 */
export function helmCommand(request: Fields, checks: Checks): Command {
  const { texts, name, path, number, manifest } = checks
  const { operation, target } = request
  const pinned = checks.targetArgs(target, true)
  if (HELM_IN_NAMESPACE.includes(String(operation)) && isEverywhere(target)) {
    throw new Error(texts.helmNamespace)
  }
  // `input` is left off entirely when there is none, so its presence alone means that something is
  // to be written.
  const run = (args: string[], input?: string): Command => ({
    executable: 'helm',
    args,
    ...(input !== undefined && { input }),
  })
  const release = () => name(request.release, 'release')
  // A chart may be a path or `repo/chart`, which the stricter name check would refuse for its
  // slash. The leading dash therefore has to be ruled out here.
  const chart = () => {
    const given = path(request.chart, 'chart')
    if (given.startsWith('-')) throw new Error(texts.chartPath)
    return given
  }
  /** With the values that the person wrote, if any. */
  const withValues = (args: string[]) =>
    typeof request.values === 'string' && request.values.trim() !== ''
      ? run([...pinned, ...args, '-f', '-'], manifest(request.values))
      : run([...pinned, ...args])

  switch (operation) {
    case 'releases':
      // `pinned` carries no namespace for `*`, so `-A` is what widens the list to all of them.
      return run([...pinned, 'list', '-o', 'json', ...(isEverywhere(target) ? ['-A'] : [])])
    case 'repos':
      return run(['repo', 'list', '-o', 'json'])
    // An absent query skips `path`, which would refuse an empty text.
    case 'search': {
      const query = request.query ? path(request.query, 'query') : ''
      // A text that begins with a dash would read as an option.
      if (query.startsWith('-')) throw new Error(texts.invalid(texts.labels.query))
      return run(['search', 'repo', query, '-o', 'json'])
    }
    case 'repo-add': {
      const url = path(request.url, 'url')
      if (url.startsWith('-')) throw new Error(texts.invalid(texts.labels.url))
      return run(['repo', 'add', name(request.repo, 'repo'), url])
    }
    case 'repo-update':
      return run(['repo', 'update'])
    case 'values':
      return run([...pinned, 'show', 'values', chart()])
    case 'get':
      return run([...pinned, 'get', 'all', release()])
    case 'history':
    case 'uninstall':
      return run([...pinned, operation, release()])
    case 'rollback': {
      const revision = number(request.revision, 'revision', 1, MOST.revision)
      return run([...pinned, 'rollback', release(), String(revision)])
    }
    case 'install':
    case 'template':
      return withValues([operation, release(), chart()])
    case 'upgrade':
      // `--install` creates the release if it doesn't exist yet.
      return withValues(['upgrade', release(), chart(), '--install'])
    case 'dry-run':
      return withValues(['install', release(), chart(), '--dry-run', '--debug'])
    case 'lint':
    case 'package':
    case 'create':
    case 'pull':
      // These work on charts and not on a cluster, so they go without the pinned target.
      return run([operation, chart()])
    case 'dependencies':
      return run(['dependency', 'list', chart()])
    case 'dependency-update':
      return run(['dependency', 'update', chart()])
    default:
      throw new Error(texts.unknownHelm)
  }
}

/**
 * Only three operations pass, and the comparisons also narrow `operation` to a string for `args`.
 * A timeout of 0 makes each run a session, since a start can take minutes.
 */
export function minikubeCommand({ operation, profile }: Fields, { texts, name }: Checks): Command {
  if (operation !== 'start' && operation !== 'stop' && operation !== 'status') {
    throw new Error(texts.unknownMinikube)
  }
  const args = [operation, ...(profile ? ['-p', name(profile, 'profile')] : [])]
  return { executable: 'minikube', args, timeoutMs: 0 }
}

/** What begins with a dash would read as an option. */
function plain(value: string, { texts }: Checks): string {
  // Needed because the text check accepts dashes anywhere.
  if (value.startsWith('-')) throw new Error(texts.image)
  return value
}

/**
 * Image references with registry, path and digest can be long, hence 512 characters and not the
 * usual 256.
 */
const imageOf = (value: unknown, checks: Checks) => plain(checks.text(value, 'image', 512), checks)

/**
 * The folder is checked for a push too, although only a build uses it. Without a directory the
 * build context is `.`, the working directory of the docker process.
 */
export function dockerCommand({ image, directory, push }: Fields, checks: Checks): Command {
  const tag = imageOf(image, checks)
  const folder = plain(checks.path(directory || '.', 'directory'), checks)
  const args = push ? ['push', tag] : ['build', '-t', tag, folder]
  return { executable: 'docker', args, timeoutMs: 0 }
}

/**
 * Creates a deployment from an image. `*` is refused since the new object needs one namespace and
 * `targetArgs` would drop it.
 */
export function deployCommand(request: Fields, checks: Checks): Command {
  const { target, deployment, image } = request
  if (isEverywhere(target)) throw new Error(checks.texts.deploymentNamespace)
  const name = checks.name(deployment, 'deployment')
  return {
    executable: 'kubectl',
    args: [
      ...checks.targetArgs(target),
      'create',
      'deployment',
      name,
      `--image=${imageOf(image, checks)}`,
    ],
  }
}
