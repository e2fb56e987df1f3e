/*
 * Joins both languages under their locale names, for lookups such as catalogMessages('en-US').
 */
import { defineMessages } from '@zarvo/ui/messages'
import { english } from './en-US.ts'
import { portuguese } from './pt-BR.ts'

export const catalogMessages = defineMessages({ 'en-US': english, 'pt-BR': portuguese })
/**
 * English sets the shape that code using the texts relies on.
 */
export type CatalogTexts = typeof english
