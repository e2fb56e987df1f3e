/**
 * Whether the window is light or dark at the moment. Whoever applies a theme says so here; whatever
 * has light and dark variants of its own reads it.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import type { ColorScheme } from '@zarvo/ui/theme'

export const useAppearanceStore = defineStore('appearance', () => {
  const colorScheme = ref<ColorScheme>('light')

  function setColorScheme(value: ColorScheme): void {
    colorScheme.value = value
  }

  return { colorScheme, setColorScheme }
})
