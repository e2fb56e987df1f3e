/** Reads the diff of one file, once for each revision. */
import { errorMessage } from '@zarvo/basics/error-message'
import { onBeforeUnmount, readonly, ref, shallowReadonly, shallowRef, watch, type Ref } from 'vue'
import { tokenizeDiff } from './tokens.ts'
import { parseUnifiedDiff, type UnifiedDiff } from './unified.ts'

interface DiffSource {
  load(): string | Promise<string>
  /** A new one makes what was read stale. */
  revision(): unknown
  language(): string
  loaded(diff: UnifiedDiff): void
}

export interface LoadedDiff {
  /** The last diff that could be read. */
  diff: Readonly<Ref<UnifiedDiff | undefined>>
  error: Readonly<Ref<string>>
  isLoading: Readonly<Ref<boolean>>
  /** Reads the diff unless the current revision was read, and waits for it. */
  load(): Promise<void>
}

export function useDiff(source: DiffSource): LoadedDiff {
  const diff = shallowRef<UnifiedDiff>()
  const error = ref('')
  const isLoading = ref(false)
  /** Goes up when what is being read is no longer wanted. */
  let epoch = 0
  let loadedRevision: unknown = Symbol('none')
  let text: string | undefined
  let running: Promise<void> | undefined

  async function run(): Promise<void> {
    const started = epoch
    const revision = source.revision()
    isLoading.value = true
    error.value = ''
    try {
      const read = await new Promise<string>((resolve) => resolve(source.load()))
      if (started !== epoch) return
      if (read !== text) {
        const parsed = parseUnifiedDiff(read)
        tokenizeDiff(parsed, source.language())
        diff.value = parsed
        text = read
      }
      loadedRevision = revision
      source.loaded(diff.value!)
    } catch (failure) {
      if (started === epoch) error.value = errorMessage(failure)
    } finally {
      if (started === epoch) {
        isLoading.value = false
        running = undefined
      }
    }
  }

  function forget(): void {
    epoch += 1
    running = undefined
    loadedRevision = Symbol('none')
    isLoading.value = false
  }

  watch(source.revision, forget, { flush: 'sync' })
  onBeforeUnmount(forget)

  return {
    diff: shallowReadonly(diff),
    error: readonly(error),
    isLoading: readonly(isLoading),
    async load() {
      if (loadedRevision !== source.revision()) await (running ??= run())
    },
  }
}
