/**
 * Keeping calendars of the person's outside accounts in step with the calendar of their Desks. The
 * local service holds the accounts and does the syncing; these are the commands it takes.
 */

import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { CALENDAR_COLORS, type CalendarColor } from '../looks.ts'
import { recordCheck } from './family-checks.ts'
import { contentId } from './identity.ts'

/** Changes flow both ways, or only from the outside calendar into Zarvo. */
export const CALENDAR_SYNC_DIRECTIONS = ['two-way', 'into-zarvo'] as const
export type CalendarSyncDirection = (typeof CALENDAR_SYNC_DIRECTIONS)[number]

/** The sign-in of a connection the person has, the application's own OAuth app, or the person's. */
export type CalendarSignIn =
  | { kind: 'connection'; connectionId: string }
  | { kind: 'zarvo' }
  | { kind: 'own'; clientId: string; clientSecret?: string }

export interface CalendarLinkOptions {
  direction: CalendarSyncDirection
  publish: boolean
  color: CalendarColor
}

export type CalendarSyncCommand =
  /** `nudge` tells that the person's events were just saved. */
  | { type: 'state' | 'nudge' | 'elsewhere' }
  | { type: 'connect'; provider: 'google'; via: CalendarSignIn }
  | { type: 'sign-in' | 'sign-in-cancel' | 'remove-account' | 'calendars'; accountId: string }
  | ({ type: 'link'; accountId: string; calendarId: string } & Omit<CalendarLinkOptions, 'color'>)
  | ({ type: 'update-link'; linkId: string } & Partial<CalendarLinkOptions>)
  | { type: 'unlink' | 'remove-elsewhere'; linkId: string }
  /** Places an event in a linked calendar, or in none. */
  | { type: 'place'; id: string; linkId: string | null }
  /** Without a link every one is synced. */
  | { type: 'sync-now'; linkId?: string }

/** The whole state, as every answer carries it. */
export interface CalendarSyncState {
  /** Where the application has an OAuth app of its own. */
  zarvoApp: { google: boolean }
  /** Connections whose sign-in can be used again; some may only read events. */
  connections: { id: string; name: string; access?: 'view' }[]
  accounts: {
    id: string
    name: string
    status: 'connected' | 'signing-in' | 'signed-out'
    error?: string
  }[]
  links: ({
    id: string
    accountId: string
    calendarId: string
    name: string
  } & CalendarLinkOptions)[]
  /** What the person's own OAuth app must allow. */
  redirectUri: string
}

export interface CalendarSyncAnswer {
  state: CalendarSyncState
  /** After `connect`. */
  accountId?: string
  /** Present when the person must sign in in the browser. */
  authorizationUrl?: string
  calendars?: { id: string; name: string; color?: string }[]
  elsewhere?: { linkId: string; name: string; device: string }[]
}

const INVALID = 'Invalid calendar sync command.'
const fields = recordCheck(INVALID)
/** U+0000 to U+0020 and U+007F: neither control characters nor spaces. */
const unprintable = /[\x00-\x20\x7f]/

export function parseCalendarSyncCommand(value: unknown): CalendarSyncCommand {
  if (!jsonObject(value) || typeof value.type !== 'string') throw new Error(INVALID)
  const { type } = value
  switch (type) {
    case 'state':
    case 'nudge':
    case 'elsewhere':
      fields(value, ['type'])
      return { type }
    case 'connect':
      return { type, ...connection(fields(value, ['type', 'provider', 'via'])) }
    case 'sign-in':
    case 'sign-in-cancel':
    case 'remove-account':
    case 'calendars':
      return { type, accountId: accountId(fields(value, ['type', 'accountId'])) }
    case 'link':
      return { type, ...newLink(value) }
    case 'update-link':
      return { type, ...linkChanges(value) }
    case 'unlink':
    case 'remove-elsewhere':
      return { type, linkId: linkId(fields(value, ['type', 'linkId'])) }
    case 'place': {
      const command = fields(value, ['type', 'id', 'linkId'])
      const id = contentId(command.id)
      return { type, id, linkId: command.linkId === null ? null : linkId(command) }
    }
    case 'sync-now': {
      const command = fields(value, ['type', 'linkId'], ['type'])
      return { type, ...(command.linkId !== undefined && { linkId: linkId(command) }) }
    }
    default:
      throw new Error(INVALID)
  }
}

function connection({ provider, via }: JsonObject): { provider: 'google'; via: CalendarSignIn } {
  const kind = jsonObject(via) ? via.kind : undefined
  switch (kind) {
    case 'connection': {
      const { connectionId } = fields(via, ['kind', 'connectionId'])
      return {
        provider: google(provider),
        via: { kind, connectionId: syncId(connectionId, 'Invalid connection.') },
      }
    }
    case 'zarvo':
      fields(via, ['kind'])
      return { provider: google(provider), via: { kind } }
    case 'own': {
      const app = fields(via, ['kind', 'clientId', 'clientSecret'], ['kind', 'clientId'])
      const secret = app.clientSecret !== undefined &&
        app.clientSecret !== '' && { clientSecret: clientText(app.clientSecret, 'client secret') }
      return {
        provider: google(provider),
        via: { kind, clientId: clientText(app.clientId, 'client ID'), ...secret },
      }
    }
    default:
      throw new Error('Choose how to sign in.')
  }
}

function google(provider: unknown): 'google' {
  if (provider !== 'google') throw new Error('Unknown calendar provider.')
  return provider
}

function newLink(value: JsonObject) {
  const keys = ['type', 'accountId', 'calendarId', 'direction', 'publish']
  const command = fields(value, keys)
  const { calendarId } = command
  if (!hasUnits(calendarId, 1, 1024) || /[\x00-\x1f]/.test(calendarId)) {
    throw new Error('Choose a calendar.')
  }
  return {
    accountId: accountId(command),
    calendarId,
    direction: linkDirection(command.direction),
    publish: published(command.publish),
  }
}

function linkChanges(value: JsonObject) {
  const keys = ['type', 'linkId', 'direction', 'publish', 'color']
  const command = fields(value, keys, ['type', 'linkId'])
  const { direction, publish, color } = command
  if (direction === undefined && publish === undefined && color === undefined) {
    throw new Error('Choose a calendar sync change.')
  }
  return {
    linkId: linkId(command),
    ...(direction !== undefined && { direction: linkDirection(direction) }),
    ...(publish !== undefined && { publish: published(publish) }),
    ...(color !== undefined && { color: linkColor(color) }),
  }
}

function linkDirection(value: unknown): CalendarSyncDirection {
  if (!isOneOf(CALENDAR_SYNC_DIRECTIONS, value)) throw new Error('Choose two-way or into Zarvo.')
  return value
}

function published(value: unknown): boolean {
  if (typeof value !== 'boolean') throw new Error('Invalid calendar sync option.')
  return value
}

function linkColor(value: unknown): CalendarColor {
  if (!isOneOf(CALENDAR_COLORS, value)) throw new Error('Choose a calendar color.')
  return value
}

function accountId(command: JsonObject): string {
  return syncId(command.accountId, 'Invalid calendar account.')
}

function linkId(command: JsonObject): string {
  return syncId(command.linkId, 'Invalid calendar link.')
}

function syncId(value: unknown, sentence: string): string {
  if (typeof value !== 'string' || !/^[0-9a-f-]{36}$/.test(value)) {
    throw new Error(sentence)
  }
  return value
}

function clientText(value: unknown, subject: string): string {
  const trimmed = typeof value === 'string' ? value.trim() : ''
  if (!hasUnits(trimmed, 1, 512) || unprintable.test(trimmed)) {
    throw new Error(`Enter the OAuth app’s ${subject}.`)
  }
  return trimmed
}
