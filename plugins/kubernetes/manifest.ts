/**
 * Clusters, by the tools that the person has on this computer and with their credentials. The plugin
 * itself reaches no network.
 */
const DESCRIPTION =
  "Cluster explorer, manifests, logs, events, pod terminals, port forwards, Helm and local cluster tools. Uses the host's kubectl, Helm, Docker and Minikube credentials."

/**
 * The `pt-BR` table is keyed by the English text itself, so a command or view title reworded here
 * needs the same rewording in its key, or the two no longer match. `DESCRIPTION` is a constant
 * because it serves both as the description and as a computed key, which keeps that pair in step.
 * The activity's `view: 'sidebar'` has to equal the `id` of an entry under `views`. The four
 * `executables` are the same four names that `Command` in `worker/commands.ts` allows; a command
 * for another program needs both places extended.
 */
export default {
  id: 'zarvo.kubernetes',
  name: 'Kubernetes',
  version: '0.2.0',
  apiVersion: 1,
  runtime: 'client',
  main: 'main.js',
  description: DESCRIPTION,
  permissions: ['process', 'storage', 'notifications'],
  executables: ['kubectl', 'helm', 'docker', 'minikube'],
  contributes: {
    commands: [
      { id: 'explore', title: 'Kubernetes: Explore clusters' },
      { id: 'manifest', title: 'Kubernetes: Edit manifest' },
      { id: 'helm', title: 'Kubernetes: Helm charts and releases' },
      { id: 'sessions', title: 'Kubernetes: Logs, terminals and forwards' },
    ],
    views: [
      { id: 'sidebar', title: 'Kubernetes explorer', html: 'sidebar.html', theme: 'zarvo' },
      { id: 'explorer', title: 'Kubernetes', html: 'view.html', theme: 'zarvo' },
    ],
    activities: [
      {
        id: 'kubernetes',
        title: 'Kubernetes',
        view: 'sidebar',
        icon: {
          path: 'M12 3a9 9 0 1 0 0 18a9 9 0 0 0 0-18 M12 9a3 3 0 1 0 0 6a3 3 0 0 0 0-6 M12 1v8 M12 15v8 M1 12h8 M15 12h8 M4 4l6 6 M14 14l6 6 M4 20l6-6 M14 10l6-6',
        },
      },
    ],
  },
  l10n: {
    'pt-BR': {
      [DESCRIPTION]:
        'Explorador de cluster, manifestos, logs, eventos, terminais de pod, encaminhamento de portas, Helm e ferramentas de cluster local. Usa as credenciais de kubectl, Helm, Docker e Minikube do host.',
      'Kubernetes: Explore clusters': 'Kubernetes: Explorar clusters',
      'Kubernetes: Edit manifest': 'Kubernetes: Editar manifesto',
      'Kubernetes: Helm charts and releases': 'Kubernetes: Charts e releases do Helm',
      'Kubernetes: Logs, terminals and forwards': 'Kubernetes: Logs, terminais e encaminhamentos',
      'Kubernetes explorer': 'Explorador do Kubernetes',
    },
  },
}
