/**
 * The texts of the content feature: what the store, the navigation and the content services show or
 * put into saved content, and those of the surfaces of Notes & Files.
 */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const contentMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
