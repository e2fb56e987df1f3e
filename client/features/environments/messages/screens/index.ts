/** The texts of the screens about this device, which come with the first of them. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const screenMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
export type ScreenTexts = typeof english
