/**
 * The cluster that the person works on: a kubeconfig, a context of it and a namespace. Each change is
 * saved before anything is listed there, and what was asked for an earlier choice is dropped.
 */
import { errorMessage } from '@zarvo/basics/error-message'
import { computed, ref } from 'vue'
import type { Ask } from '../bridge.ts'
import type { ClusterTexts } from '../messages/en-US.ts'
import type { Ready, Target } from '../protocol.ts'

export const EVERYWHERE = '*'

interface ListedContext {
  name: string
  namespace: string
}

export function useTarget(ask: Ask, texts: () => ClusterTexts['sidebar']) {
  /** What the field holds, and the path whose contexts are listed. */
  const path = ref('')
  const kubeconfig = ref('')
  const contexts = ref<string[]>([])
  const context = ref('')
  const namespaces = ref(['default'])
  const namespace = ref('default')
  /** Why the namespaces could not be listed: one can still be worked in. */
  const namespaceError = ref('')
  /** Nothing was found where contexts were looked for. */
  const isEmpty = ref(false)
  /** Contexts could be looked for. */
  const isReached = ref(false)
  let version = 0

  const target = computed((): Target => ({
    context: context.value,
    namespace: namespace.value,
    kubeconfig: kubeconfig.value,
  }))

  function offer(name: string): void {
    if (name !== EVERYWHERE && !namespaces.value.includes(name)) namespaces.value.push(name)
    namespace.value = name
  }

  /** Saves the choice, then lists its namespaces. */
  async function change(): Promise<void> {
    const current = ++version
    const chosen = target.value
    namespaceError.value = ''
    await ask('settings', chosen)
    try {
      const names = await ask<string[]>('namespaces', { target: chosen })
      if (current !== version) return
      namespaces.value = names
      offer(chosen.namespace || 'default')
    } catch (failure) {
      if (current !== version) return
      namespaceError.value = errorMessage(failure)
    }
  }

  return {
    path,
    contexts,
    context,
    namespaces,
    namespace,
    namespaceError,
    isEmpty,
    isReached,
    target,
    change,
    /** Whether what was asked for before is still wanted. */
    watch(): () => boolean {
      const current = version
      return () => current === version
    },

    restore({ settings }: Ready): void {
      if (!settings) return
      path.value = settings.kubeconfig
      if (settings.context) contexts.value = [settings.context]
      context.value = settings.context
      offer(settings.namespace || 'default')
    },

    async load(): Promise<void> {
      const current = ++version
      const asked = path.value
      const before = context.value
      const found = await ask<{ contexts: ListedContext[]; current: string }>('contexts', {
        kubeconfig: asked,
      })
      isReached.value = true
      if (current !== version || asked !== path.value) return
      kubeconfig.value = asked
      const names = found.contexts.map(({ name }) => name)
      contexts.value = names
      isEmpty.value = names.length === 0
      const [first = ''] = names
      context.value = [before, found.current].find((name) => names.includes(name)) ?? first
      if (isEmpty.value) {
        await ask('settings', target.value)
        throw new Error(texts().noContextsFound)
      }
      const chosen = found.contexts.find(({ name }) => name === context.value)
      if (!before && chosen) offer(chosen.namespace)
      await change()
    },

    async changeNamespace(): Promise<void> {
      version += 1
      await ask('settings', target.value)
    },
  }
}
