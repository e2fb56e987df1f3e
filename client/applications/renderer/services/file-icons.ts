/** What the kit shows files with. */
import { useAppearanceStore } from '@zarvo/modules/appearance'
import { clientFileIcons } from '@zarvo/modules/ui-kit'
import { FILE_ICONS_KEY } from '@zarvo/ui/mention'
import { provide } from 'vue'

/**
 * The scheme goes in as a function that reads the store when called, not as a value fixed at the
 * window's start.
 */
export function provideFileIcons(): void {
  const appearance = useAppearanceStore()
  provide(
    FILE_ICONS_KEY,
    clientFileIcons(() => appearance.colorScheme === 'light'),
  )
}
