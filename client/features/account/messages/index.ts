/** The texts of the account feature: the way in, sync, and the account's settings. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const accountMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
