/** The texts of this device's execution environment. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const environmentMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
export type EnvironmentTexts = typeof english
