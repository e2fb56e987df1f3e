/** The texts of the client's shared components, one area for each. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const uiKitMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
