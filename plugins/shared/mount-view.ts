/** Draws a view's page: in the window's own look and language, which both may change. */
import '@zarvo/ui/theme/kit.css'
import type { PluginViewApi } from '@zarvo/plugin-sdk/view-api'
import { localePlugin, resolveLocale } from '@zarvo/ui/messages'
import { type Component, createApp, ref, watchEffect } from 'vue'

declare global {
  /** The window's side of the view. */
  const zarvo: PluginViewApi
}

export function mountView(view: Component): void {
  const locale = ref(zarvo.locale.read())
  zarvo.locale.onChange((changed) => (locale.value = changed))
  watchEffect(() => (document.documentElement.lang = resolveLocale(locale.value)))
  createApp(view).use(localePlugin(locale)).mount('#app')
}
