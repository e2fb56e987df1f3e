/** The texts of the canvas page and its cards. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const canvasMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
