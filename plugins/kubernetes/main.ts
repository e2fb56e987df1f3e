/** Everything that touches a cluster runs here. The pages ask for it, and may come and go meanwhile. */
import { fieldsOf } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type { Plugin, PluginWorkerApi } from '@zarvo/plugin-sdk/worker-api'
import {
  type Asked,
  type Navigation,
  type Ready,
  type ResourceRow,
  type Tab,
  TABS,
  type Target,
} from './protocol.ts'
import { answer, isAsked } from './worker/answers.ts'
import { checksIn, resourceTarget } from './worker/arguments.ts'
import {
  commandFor,
  deployCommand,
  dockerCommand,
  helmCommand,
  minikubeCommand,
} from './worker/commands.ts'
import {
  contextCommands,
  contextsIn,
  createRowReader,
  customKind,
  customResourcesCommand,
  namespacesCommand,
  resourcesCommand,
  wordsIn,
} from './worker/listings.ts'
import { createSnapshots } from './worker/snapshots.ts'
import { textsIn } from './worker/texts.ts'
import { createTools } from './worker/tools.ts'

const KEPT = 'settings'

/**
 * Views and commands are registered at once, before the stored target has been read. What depends
 * on the target waits for `loaded` itself.
 */
function activate(api: PluginWorkerApi) {
  // Replaced when the language changes. So the tools get a function, and the checks are made anew
  // with `checksIn(texts)` for each request instead of being kept.
  let texts = textsIn(api.locale.read())
  api.locale.onChange((locale) => (texts = textsIn(String(locale))))
  let isAlive = true
  api.subscriptions.add({ dispose: () => (isAlive = false) })

  const tellExplorer = (message: object) => api.views.postMessage('explorer', message)
  const tools = createTools({
    processes: api.processes,
    texts: () => texts,
    isAlive: () => isAlive,
    tell: tellExplorer,
  })
  const readRows = createRowReader()
  const snapshots = createSnapshots()

  let target: Target | null = null
  let targetVersion = 0
  // Sets `target` when the stored value arrives, or `null`. Whatever else sets or tells the target
  // has to wait for this first, or the stored value would overwrite a newer choice.
  const loaded = api.storage.get(KEPT).then((kept) => (target = kept as Target | null))

  let shown: Pick<Navigation, 'tab' | 'kind' | 'title' | 'sequence'> = {
    tab: 'explore',
    kind: 'pods',
    title: 'Pods',
    sequence: 0,
  }
  // Puts together the latest view and target at the moment of the call. Both numbers go along, so
  // that a page can tell which part is news to it.
  const navigation = (): Navigation => ({ ...shown, target, targetVersion })

  // Leaving out kind and title keeps those shown last. An unknown tab is refused before anything
  // changes.
  async function show(tab: unknown, kind = shown.kind, title = shown.title): Promise<void> {
    if (!isOneOf(TABS, tab)) throw new Error(texts.unknownView)
    await loaded
    // The number has to rise each time, even for the same tab, because pages ignore a navigation
    // whose sequence they have already seen.
    shown = { tab, kind, title, sequence: shown.sequence + 1 }
    await api.views.open('explorer')
    // A page that opens just now asks for it itself.
    await tellExplorer({ type: 'navigate', ...navigation() })
  }

  async function choose({ kubeconfig, context, namespace }: Asked): Promise<void> {
    await loaded
    // Anything but a string becomes the usual value, and strings are cut to the longest length. A
    // missing namespace is thus `default`, while an empty one stays empty.
    const text = (value: unknown, usual: string, longest: number) =>
      (typeof value === 'string' ? value : usual).slice(0, longest)
    target = {
      kubeconfig: text(kubeconfig, '', 2048),
      context: text(context, '', 256),
      namespace: text(namespace, 'default', 256),
    }
    const version = ++targetVersion
    await api.storage.set(KEPT, target)
    // If another choice came while this one was being stored, only the later one is told. With
    // choices 4 and 5 under way, the first finds 5 here and stays silent.
    if (version === targetVersion) await tellExplorer({ type: 'target', target, targetVersion })
  }

  async function contexts({ kubeconfig }: Asked) {
    const [all, current] = contextCommands(kubeconfig, checksIn(texts))
    // This listing has to succeed. Only the question for the current context may fail, and then it
    // is answered with an empty name.
    const { stdout } = await tools.run(all)
    // A kubeconfig need not have one in use.
    const used = await tools.run(current).catch(() => ({ stdout: '' }))
    return { contexts: contextsIn(stdout), current: used.stdout.trim() }
  }

  async function resources(asked: Asked) {
    const kind = String(asked['kind'])
    const rows: ResourceRow[] = []
    // Makes a reader for this one listing. Rows are read from each line as it comes, and nothing
    // is kept as a snapshot if the command fails.
    const read = readRows(kind, texts)
    await tools.run(resourcesCommand(asked['target'], kind, checksIn(texts)), {
      onLine: (line) => rows.push(read(line)),
    })
    // The whole listing is kept for the page that asked, and only one page of it is sent.
    // Filtering and turning go on from there through `resources-page`.
    const snapshot = snapshots.add(asked.client, rows)
    return snapshots.page(snapshot, asked['page'], asked['filter'])
  }

  async function customKinds({ target: where }: Asked) {
    const kinds: ReturnType<typeof customKind>[] = []
    await tools.run(customResourcesCommand(where, checksIn(texts)), {
      onLine: (line) => kinds.push(customKind(line)),
    })
    return kinds
  }

  /** Commands on the cluster: those without an end of their own become sessions. */
  function onCluster(asked: Asked) {
    const command = commandFor(asked, checksIn(texts))
    // A limit of 0 marks a command that runs until it is stopped, which is opened as a session
    // below. The others are waited for and answered with their output.
    if (command.timeoutMs !== 0) {
      // `diff` says with 1 that there are differences.
      return tools.run(command, { accepts: asked.action === 'diff' ? [0, 1] : [0] })
    }
    const { context, namespace } = fieldsOf(resourceTarget(asked))
    // An action without a named resource is labelled with its context instead. For `logs` on `web`
    // in `dev` with an empty namespace, the label is `logs: web · default · dev`.
    const { name = context } = fieldsOf(asked['resource'])
    const label = `${asked.action}: ${[name, namespace || 'default', context].join(' · ')}`
    return tools.open(command, label)
  }

  // Actions that need more than one command built from the request. A name entered here takes
  // precedence, and one that is not here goes to `onCluster`.
  const actions: Record<string, (asked: Asked) => unknown> = {
    async ready(): Promise<Ready> {
      await loaded
      // Settings and navigation hold the same target; the sessions let a page that opens later
      // show programs already running.
      return { settings: target, navigation: navigation(), sessions: tools.sessions() }
    },
    'open-sidebar': () => api.views.open('sidebar'),
    'open-tab': ({ tab }) => show(tab),
    browse: ({ kind, title }) => {
      const { name, text } = checksIn(texts)
      return show('explore', name(kind, 'type'), text(title || kind, 'title'))
    },
    settings: choose,
    contexts,
    namespaces: async ({ target: where }) =>
      wordsIn((await tools.run(namespacesCommand(where, checksIn(texts)))).stdout),
    resources,
    'resources-page': ({ snapshot, client, page, filter }) => {
      // Looked up together with the client, so a page gets only listings made for itself. One that
      // is gone is reported as expired, and has to be read anew.
      if (!snapshots.has(snapshot, client)) throw new Error(texts.expired)
      return snapshots.page(snapshot, page, filter)
    },
    'custom-resources': customKinds,
    sessions: () => tools.sessions(),
    input: ({ id, data }) => {
      const session = tools.session(id)
      // Typing into an ended program is an error that the person should see. `resize` just does
      // nothing then, as a window may change its size at any time.
      if (!session?.running) throw new Error(texts.terminalEnded)
      return api.processes.write(session.id, String(data))
    },
    resize: ({ id, cols, rows }) => {
      const session = tools.session(id)
      return session?.running && api.processes.resize(session.id, Number(cols), Number(rows))
    },
    stop: ({ id }) => tools.close(String(id)),
    // Waits for the end and answers with the output, unlike `minikube` and `build`, which become
    // sessions whose output can be followed.
    helm: (asked) => tools.run(helmCommand(asked, checksIn(texts))),
    minikube: (asked) =>
      tools.open(minikubeCommand(asked, checksIn(texts)), `Minikube ${asked['operation']}`),
    build: (asked) =>
      tools.open(
        dockerCommand(asked, checksIn(texts)),
        `Docker ${asked['push'] ? 'push' : 'build'} ${asked['image']}`,
      ),
    'deploy-image': (asked) => tools.run(deployCommand(asked, checksIn(texts))),
  }
  // Looks only at the table's own names. With a plain lookup, an action called `constructor` would
  // find the function that every object inherits.
  const answers = (asked: Asked) =>
    Object.hasOwn(actions, asked.action) ? actions[asked.action]!(asked) : onCluster(asked)

  for (const view of ['explorer', 'sidebar']) {
    api.views.onMessage(view, (message) => {
      if (!isAsked(message)) return
      // The async function turns a handler that throws at once, as `input` can, into a rejected
      // promise, just like one that fails later. The answer goes back to the view that asked.
      void answer(
        message,
        async () => answers(message),
        (told) => api.views.postMessage(view, told),
      )
    })
  }

  api.commands.register('explore', () => api.views.open('sidebar'))
  for (const tab of ['manifest', 'helm', 'sessions'] satisfies Tab[]) {
    api.commands.register(tab, async () => {
      await api.views.open('sidebar')
      // Raises the sequence through `show`, so an explorer that is already open changes its tab
      // too.
      await show(tab)
    })
  }
  // Lets the caller wait until the stored target is there. If reading it failed, this rejects, as
  // do the actions that wait for it.
  return loaded
}

export default { activate } satisfies Plugin
