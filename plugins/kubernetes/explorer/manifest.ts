/** The manifest that the person writes. One that was loaded stays with its own cluster. */
import { computed, inject, type InjectionKey, provide, ref, shallowRef } from 'vue'
import type { Target } from '../protocol.ts'
import { type Explorer, targetLabel } from './explorer.ts'

/**
 * Compared with a file's size in bytes. Text that is typed or loaded from a cluster is not
 * measured here; the bridge checks the whole message when it is sent.
 */
const MOST_BYTES = 32_768

export type Manifest = ReturnType<typeof createManifest>

const manifestKey: InjectionKey<Manifest> = Symbol('kubernetes-manifest')

export function useManifest(): Manifest {
  const manifest = inject(manifestKey)
  if (!manifest) throw new Error('This belongs into the explorer')
  return manifest
}

export function createManifest({ messages, confirm, target }: Explorer) {
  const texts = computed(() => messages.value.manifest)
  const text = ref('')
  // The text as it was last loaded or sent. While `text` differs from it, there is something to
  // lose.
  const saved = ref('')
  const pinned = shallowRef<Target>()
  /** What the manifest is of; a new one unless something was loaded. */
  const origin = shallowRef<{ reference: string; target: Target } | { file: string }>()

  // Goes on at once if nothing would be lost. A refusal rejects, so `load` and `begin` stop before
  // they change anything.
  async function replace(): Promise<void> {
    if (text.value === saved.value) return
    await confirm(texts.value.replace, texts.value.replaceDetail)
  }

  const manifest = {
    text,
    target: computed(() => pinned.value ?? target.value),
    from: computed(() => {
      const { new: fresh, usesSelected, loaded } = texts.value
      if (!origin.value) return usesSelected(fresh)
      return 'file' in origin.value
        ? usesSelected(origin.value.file)
        : loaded(origin.value.reference, targetLabel(origin.value.target))
    }),

    async load(yaml: string, where: Target, reference: string): Promise<void> {
      await replace()
      text.value = saved.value = yaml
      // From here on `target` answers this cluster, even if another is chosen in the explorer, so
      // an edited manifest does not wander to a different one.
      pinned.value = where
      origin.value = { reference, target: where }
    },
    async begin(yaml: string): Promise<void> {
      await replace()
      text.value = yaml
      // With nothing counted as saved, a template or file that was just put in is also asked about
      // before it is replaced.
      saved.value = ''
      pinned.value = origin.value = undefined
    },
    async read(file: File): Promise<void> {
      // Checked before reading, so that a huge file is never brought into memory.
      if (file.size > MOST_BYTES) throw new Error(texts.value.tooLarge)
      const yaml = await file.text()
      await manifest.begin(yaml)
      // Has to come after `begin`, which clears the origin. If the person refuses there, the
      // former origin stays.
      origin.value = { file: file.name }
    },
    /** What was typed while it was sent is not saved. */
    sent(yaml: string): void {
      if (text.value === yaml) saved.value = yaml
    },
  }
  provide(manifestKey, manifest)
  return manifest
}
