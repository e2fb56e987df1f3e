/**
 * How agents' command-line tools look under a theme of a plugin. Each tool takes the name of a theme
 * it knows; OpenCode also takes a whole definition, whose tokens may only be colours and references.
 */

import { jsonBytes, type JsonObject, jsonObject, onlyKeys, plainCopy } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { OPENCODE_THEME_SCHEMA } from './provider-hosts.ts'

/**
 * Each id here also needs an entry in PROVIDERS. Without one, no field would be allowed and no
 * check would run, so only an empty theme would pass.
 */
export const agentThemeProviders = ['opencode', 'claude-code', 'codex'] as const

export interface AgentThemes {
  /**
   * The mode may accompany either form, but a name and a definition exclude each other, which
   * checkOpenCode enforces at run time.
   */
  opencode?: { mode?: OpenCodeMode } & ({ name: string } | { definition: OpenCodeTheme })
  'claude-code'?: { name: string }
  codex?: { name: string }
}

const OPENCODE_MODES = ['light', 'dark', 'system'] as const
type OpenCodeMode = (typeof OPENCODE_MODES)[number]

export interface OpenCodeTheme {
  $schema?: string
  base: JsonObject
  light?: JsonObject
  dark?: JsonObject
}

const MAX_BYTES = 64 * 1024
/**
 * Counts palettes, groups, lists and single tokens together, over the whole definition.
 */
const MAX_NODES = 4096
const MAX_DEPTH = 12

const themeName = /^[A-Za-z0-9][A-Za-z0-9_-]{0,79}$/
/**
 * A custom theme takes one or two further parts: custom:a and custom:a:b match, while custom alone
 * and custom:a:b:c do not.
 */
const claudeName =
  /^(?:auto|dark|light|dark-daltonized|light-daltonized|dark-ansi|light-ansi|custom(?::[A-Za-z0-9_-]{1,80}){1,2})$/
/**
 * Underscores are left out, which also keeps __proto__ from being a key.
 */
const tokenKey = /^[@$]?[A-Za-z0-9-]{1,64}$/
const color = /^(?:#(?:[0-9a-f]{3}|[0-9a-f]{4}|[0-9a-f]{6}|[0-9a-f]{8})|transparent)$/i
const tokenReference = /^\$[A-Za-z][A-Za-z0-9.$-]{0,159}$/
const hueName = /^[a-z][a-z0-9-]{0,63}$/

/** What each provider's theme may hold, and its own checks. */
const PROVIDERS = new Map([
  ['opencode', { fields: ['name', 'definition', 'mode'], check: checkOpenCode }],
  ['claude-code', { fields: ['name'], check: checkClaudeCode }],
  ['codex', { fields: ['name'], check: checkCodex }],
])

/**
 * Goes from the outside in: provider ids, then each provider's fields, then its own check. The
 * size is measured last, over all providers together, and only a value that passed everything is
 * copied.
 */
export function parseAgentThemes(value: unknown): AgentThemes | undefined {
  if (value === undefined) return undefined
  if (!jsonObject(value)) throw new Error('Expected agent themes keyed by provider.')
  checkFields(value, agentThemeProviders)
  for (const [id, theme] of Object.entries(value)) {
    if (!jsonObject(theme)) throw new Error('Expected a provider theme.')
    const provider = PROVIDERS.get(id)
    checkFields(theme, provider?.fields ?? [])
    provider?.check(theme)
  }
  if (jsonBytes(value) > MAX_BYTES) throw new Error('Agent themes exceed 64 KiB.')
  return plainCopy(value)
}

function checkFields(value: JsonObject, allowed: readonly string[]): void {
  if (!onlyKeys(value, allowed)) throw new Error('Unsupported agent theme field or provider.')
}

function checkOpenCode({ name, definition, mode }: JsonObject): void {
  // The two comparisons are equal when both fields are missing and when both are given, so one
  // test refuses both cases.
  if ((name === undefined) === (definition === undefined)) {
    throw new Error('Choose an OpenCode theme name or definition, not both.')
  }
  if (name !== undefined && !matches(themeName, name)) {
    throw new Error('Invalid OpenCode theme name.')
  }
  if (mode !== undefined && !isOneOf(OPENCODE_MODES, mode)) {
    throw new Error('Invalid OpenCode theme mode.')
  }
  if (definition !== undefined) checkDefinition(definition)
}

function checkClaudeCode({ name }: JsonObject): void {
  if (!matches(claudeName, name)) throw new Error('Invalid Claude Code theme name.')
}

/**
 * The name is required: a missing one is not a string, so it fails the match.
 */
function checkCodex({ name }: JsonObject): void {
  if (!matches(themeName, name)) throw new Error('Invalid Codex theme name.')
}

function checkDefinition(value: unknown): void {
  if (!jsonObject(value)) throw new Error('OpenCode requires a theme definition object.')
  checkFields(value, ['$schema', 'base', 'light', 'dark'])
  const { $schema, base, light, dark } = value
  // One palette that is an object is enough here. If the other is present but is, say, a colour,
  // this test lets it through and checkTokens refuses it.
  if (!jsonObject(base) || !(jsonObject(light) || jsonObject(dark))) {
    throw new Error('OpenCode V2 themes require base and at least one light/dark palette.')
  }
  if ($schema !== undefined && $schema !== OPENCODE_THEME_SCHEMA) {
    throw new Error('Unsupported OpenCode theme schema.')
  }
  // One counter is shared by the walks over all three palettes, so splitting tokens between them
  // does not raise the limit.
  const walk = { nodes: 0 }
  for (const palette of [base, light, dark]) {
    if (palette !== undefined) checkTokens(palette, 'palette', 0, walk)
  }
}

/** Where a token stands decides what it may be: lists hold nothing but hue names and lists. */
type TokenPlace = 'palette' | 'token' | 'categorical' | 'list'

/**
 * Walks a palette recursively. A list is entered only where hue names belong, an object anywhere
 * but inside a list, and whatever remains must be a valid leaf for its place.
 */
function checkTokens(value: unknown, place: TokenPlace, depth: number, walk: { nodes: number }) {
  walk.nodes += 1
  // Tested before going deeper, so the recursion itself stays bounded. The node numbered 4096
  // still passes and the next one throws.
  if (walk.nodes > MAX_NODES || depth > MAX_DEPTH) {
    throw new Error('Agent theme definition is too complex.')
  }
  const hues = place === 'categorical' || place === 'list'
  if (Array.isArray(value) && hues) {
    for (const hue of value) checkTokens(hue, 'list', depth + 1, walk)
  } else if (jsonObject(value) && place !== 'list') {
    for (const [key, token] of Object.entries(value)) {
      // Both names fit the pattern for keys, so they have to be refused by name.
      if (!tokenKey.test(key) || ['constructor', 'prototype'].includes(key)) {
        throw new Error('Invalid agent theme token.')
      }
      // The key categorical switches to hue names at any level. An object below it switches back,
      // so in categorical: { a: '#abc' } the colour is judged as an ordinary token.
      checkTokens(token, key === 'categorical' ? key : 'token', depth + 1, walk)
    }
  } else if (!(hues ? matches(hueName, value) : isToken(value, place))) {
    throw new Error('Native theme tokens must be colors, references or categorical hue names.')
  }
}

function isToken(value: unknown, place: TokenPlace): boolean {
  // A palette must be an object, so even a valid colour is refused in its place.
  return place === 'token' && (matches(color, value) || matches(tokenReference, value))
}

function matches(form: RegExp, value: unknown): value is string {
  // Without the type test, a missing name would be turned into the text undefined, which themeName
  // accepts. The patterns must stay without the global flag, or test would carry its position from
  // one call to the next.
  return typeof value === 'string' && form.test(value)
}
