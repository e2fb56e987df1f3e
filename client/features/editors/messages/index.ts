/** The texts of editors and cards of files. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const editorMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
