/** The interface's entry: what every screen relies on, and the account gate that chooses the first. */
import { wordLostScreens } from '@zarvo/modules/daemon-bridge'
import { installErrorBoundary } from '@zarvo/modules/errors'
import { keepUndoInSight } from '@zarvo/modules/native-undo'
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { compositionPlugin, tablerIconsPlugin } from '@zarvo/ui/icon-picker'
import { provideLocale } from '@zarvo/ui/messages'
import { followKeyboard } from '@zarvo/ui/sheets'
import '@zarvo/ui/theme/index.css'
import { createPinia, storeToRefs } from 'pinia'
import { createApp, watch } from 'vue'
import AccountGate from './AccountGate.vue'

const app = createApp(AccountGate)
const stores = createPinia()
app.use(stores).use(compositionPlugin).use(tablerIconsPlugin)

const { locale, preferences } = storeToRefs(useClientPreferencesStore(stores))
provideLocale(app, locale)
watch(
  locale,
  (language) => {
    document.documentElement.lang = language
    // The shell words its own dialogs in the same language.
    window.zarvo?.setLocale(language)
  },
  { immediate: true },
)

// All measures rest on it, also those of the screens before the window.
watch(
  () => preferences.value.fontSize,
  (size) => document.documentElement.style.setProperty('--ed-ui-font-size', `${size}px`),
  { immediate: true },
)

// Words its own fallback in the language from above.
installErrorBoundary(app)
wordLostScreens()
followKeyboard()
keepUndoInSight()
app.mount('#app')
