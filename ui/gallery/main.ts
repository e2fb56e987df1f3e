/*
 * Starts the gallery page with the settings from its address; theme and language are applied
 * before Vue mounts anything.
 */
import { createApp, ref } from 'vue'
import { localePlugin } from '../messages/index.ts'
import { applyTheme } from '../theme/index.ts'
import '../theme/index.css'
import GalleryPage from './GalleryPage.vue'
import { settings } from './settings.ts'

applyTheme({ colorScheme: settings.theme, tokens: {}, sheets: settings.sheets })
document.documentElement.lang = settings.locale
createApp(GalleryPage)
  .use(localePlugin(ref(settings.locale)))
  .mount('#gallery')
