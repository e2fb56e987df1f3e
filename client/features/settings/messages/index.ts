/*
 * Joins the English and Portuguese texts of Settings, by locale, into one set of messages.
 */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const settingsMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })

export type SettingsTexts = ReturnType<typeof settingsMessages>
