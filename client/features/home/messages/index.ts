/** The texts of Home. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

/**
 * Portuguese is typed by the English object, so both have the same keys.
 */
export const homeMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
