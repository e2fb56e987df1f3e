/** The texts of terminals. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

/**
 * The keys are language codes, by which `useMessages` picks the texts.
 */
export const terminalMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
