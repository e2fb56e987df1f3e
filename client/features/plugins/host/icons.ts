/** Icons as views can show them, which load no pictures. Their data load with the first request. */
import { useAppearanceStore } from '@zarvo/modules/appearance'
import { fileIconData, fileIconMatch } from '@zarvo/modules/ui-kit'

export { tablerIcons } from '@zarvo/ui/icon-picker'

export async function fileIcons(names: readonly string[]) {
  const isLight = useAppearanceStore().colorScheme === 'light'
  const icons = names.map(async (name) => {
    const { src, known } = fileIconMatch(name, isLight)
    return [name, { src: await fileIconData(src), known }] as const
  })
  return Object.fromEntries(await Promise.all(icons))
}
