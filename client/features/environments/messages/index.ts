/** What the window says of this device from its start on. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const environmentMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
export type EnvironmentTexts = typeof english
