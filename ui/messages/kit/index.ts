/**
 * The texts of the kit's own controls. What a caller names (a menu, a lane, a field) comes in
 * through placeholders; no feature's vocabulary belongs here.
 */
import { defineMessages } from '@zarvo/basics/catalog'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const kitMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
