/** The texts of the plugin's pages. Names that clusters and their tools use are the same everywhere. */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const clusterMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
