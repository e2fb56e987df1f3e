/** The interface's entry: what every screen relies on, and the account gate that chooses the first. */
import { useAppearanceStore } from '@zarvo/modules/appearance'
import { installErrorBoundary } from '@zarvo/modules/errors'
import { useClientPreferencesStore } from '@zarvo/modules/preferences'
import { clientFileIcons } from '@zarvo/modules/ui-kit'
import { compositionPlugin, tablerIconsPlugin } from '@zarvo/ui/icon-picker'
import { fileIconsPlugin } from '@zarvo/ui/mention'
import { provideLocale } from '@zarvo/ui/messages'
import { followKeyboard } from '@zarvo/ui/sheets'
import '@zarvo/ui/theme/index.css'
import { createPinia, storeToRefs } from 'pinia'
import { createApp, watch } from 'vue'
import AccountGate from './AccountGate.vue'

const app = createApp(AccountGate)
const stores = createPinia()
app.use(stores).use(compositionPlugin).use(tablerIconsPlugin)

const appearance = useAppearanceStore(stores)
app.use(fileIconsPlugin(clientFileIcons(() => appearance.colorScheme === 'light')))

const { locale } = storeToRefs(useClientPreferencesStore(stores))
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

// Words its own fallback in the language from above.
installErrorBoundary(app)
followKeyboard()
app.mount('#app')
