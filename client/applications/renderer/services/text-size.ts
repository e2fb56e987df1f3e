/** Gives the interface the text size that the person chose, on which every other measure rests. */
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { onScopeDispose, watch } from 'vue'

const TOKEN = '--ed-ui-font-size'

export function followTextSize(): void {
  const store = useClientPreferencesStore()
  const { style } = document.documentElement
  const before = style.getPropertyValue(TOKEN)
  watch(
    () => store.preferences.fontSize,
    (size) => style.setProperty(TOKEN, `${size}px`),
    { immediate: true },
  )
  // An empty value takes the property away.
  onScopeDispose(() => style.setProperty(TOKEN, before))
}
