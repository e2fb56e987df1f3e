import type { FileIconSource } from '@zarvo/ui/mention'
import { shallowRef, watch } from 'vue'
import type { fileIconMatch } from './file-icons.ts'

const ANY_FILE = { src: '/file-icons/file.svg', known: false }

/** What the component kit shows files with: the icon of any file, until the names have loaded. */
export function clientFileIcons(light: () => boolean): FileIconSource {
  const match = shallowRef<typeof fileIconMatch>()
  let loading: Promise<void> | undefined

  async function load() {
    match.value = (await import('./file-icons.ts')).fileIconMatch
  }

  return {
    get(name) {
      loading ??= load()
      return match.value?.(name, light()) ?? ANY_FILE
    },
    onChange: (listener) => watch([match, light], () => listener()),
  }
}
