/** The kinds of resources that the sidebar offers, in its groups. */
export interface KindGroup {
  /**
   * A closed union, so a new group in `KIND_GROUPS` needs its id added here first.
   */
  id: 'workloads' | 'network' | 'configuration' | 'storage' | 'cluster'
  /**
   * Present or absent, never `false`: a group that starts open leaves the field out.
   */
  folded?: true
  /** By resource type, as people of the field call them in every language. */
  kinds: Record<string, string>
}

/**
 * The keys are kubectl's plural resource names, and the worker compares some of them literally:
 * `pods` decides how readiness is counted and whether logs or a terminal are allowed, so a key
 * can't be renamed like a label. Groups and kinds keep the order written here.
 */
export const KIND_GROUPS: readonly KindGroup[] = [
  {
    id: 'workloads',
    kinds: {
      pods: 'Pods',
      deployments: 'Deployments',
      statefulsets: 'StatefulSets',
      daemonsets: 'DaemonSets',
      replicasets: 'ReplicaSets',
      jobs: 'Jobs',
      cronjobs: 'CronJobs',
    },
  },
  {
    id: 'network',
    kinds: {
      services: 'Services',
      ingresses: 'Ingresses',
      endpoints: 'Endpoints',
      networkpolicies: 'Network policies',
    },
  },
  {
    id: 'configuration',
    folded: true,
    kinds: {
      configmaps: 'ConfigMaps',
      secrets: 'Secrets',
      serviceaccounts: 'Service accounts',
      roles: 'Roles',
      rolebindings: 'Role bindings',
      horizontalpodautoscalers: 'Autoscalers',
    },
  },
  {
    id: 'storage',
    folded: true,
    kinds: {
      persistentvolumeclaims: 'Volume claims',
      persistentvolumes: 'Volumes',
      storageclasses: 'Storage classes',
    },
  },
  {
    id: 'cluster',
    folded: true,
    kinds: {
      nodes: 'Nodes',
      namespaces: 'Namespaces',
      clusterroles: 'Cluster roles',
      clusterrolebindings: 'Cluster role bindings',
      customresourcedefinitions: 'CRDs',
    },
  },
]
