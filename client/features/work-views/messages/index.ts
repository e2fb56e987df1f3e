/** The texts of saved views. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const viewMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
