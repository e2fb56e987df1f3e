/** The texts of what opens in a tab: documents, files and the pages in their place. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const contentEditorMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
