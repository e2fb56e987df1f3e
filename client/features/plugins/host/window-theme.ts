/** The window's look for the views that take it. All of them share one watcher. */
import { type ThemeSnapshot, watchTheme } from '@zarvo/ui/theme'
import { onScopeDispose, shallowRef, type ShallowRef } from 'vue'

const theme = shallowRef<ThemeSnapshot>()
let users = 0
let stop = () => {}

export function useWindowTheme(): Readonly<ShallowRef<ThemeSnapshot | undefined>> {
  if (users++ === 0) stop = watchTheme((snapshot) => (theme.value = snapshot))
  onScopeDispose(() => {
    users -= 1
    if (users === 0) stop()
  })
  return theme
}
