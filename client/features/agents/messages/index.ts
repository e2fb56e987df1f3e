/** The texts of agents and of what is started beside them. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const agentsMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
