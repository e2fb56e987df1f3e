/*
 * Checks which agent themes are accepted and which sentence each broken one raises. Two helpers
 * build OpenCode definitions, so that a row shows only the tokens or palettes it is about. Several
 * rows sit right at a limit, with a neighbour just past it in the other table.
 */
import { expect, it } from 'vitest'
import { parseAgentThemes } from './agent-themes.ts'

/**
 * Supplies an empty dark palette by default, because a definition needs one beside its base;
 * passing an empty rest takes it away again.
 */
const defined = (base: object, rest: object = { dark: {} }) => ({
  opencode: { definition: { base, ...rest } },
})
/**
 * The base palette is depth 0, so nested(12) ends exactly at the greatest depth allowed and
 * nested(13) goes one past it.
 */
const nested = (levels: number): object => (levels === 0 ? {} : { a: nested(levels - 1) })

it.each([
  undefined,
  {},
  { opencode: { name: 'tokyo-night', mode: 'system' }, codex: { name: 'dark' } },
  { 'claude-code': { name: 'custom:a:b' } },
  defined({ a: '#abcd', b: '#ABCDEF', c: 'TRANSPARENT', '@d': '$accent.primary' }),
  defined({ categorical: [['red', 'blue'], 'teal'], hues: { categorical: { a: '#abc' } } }),
  defined(nested(12)),
])('copies %j', (themes) => {
  const copy = parseAgentThemes(themes)
  expect(copy).toStrictEqual(themes)
  // Undefined comes back as itself, so only real themes can be checked for being a new object.
  if (themes) expect(copy).not.toBe(themes)
})

const tokens = 'Native theme tokens must be colors, references or categorical hue names.'
const palettes = 'OpenCode V2 themes require base and at least one light/dark palette.'
const unsupported = 'Unsupported agent theme field or provider.'

// The last row stays within every other rule: its 902 nodes are far below 4096 and each value is a
// well-formed reference. At roughly 91 bytes an entry, 900 entries make about 82,000 bytes, so
// only the size check can refuse it.
it.each([
  [[], 'Expected agent themes keyed by provider.'],
  [{ constructor: {} }, unsupported],
  [{ codex: 'dark' }, 'Expected a provider theme.'],
  [{ codex: { name: 'dark', mode: 'dark' } }, unsupported],
  [{ codex: {} }, 'Invalid Codex theme name.'],
  [{ 'claude-code': { name: 'custom:a:b:c' } }, 'Invalid Claude Code theme name.'],
  [{ 'claude-code': { name: 'custom' } }, 'Invalid Claude Code theme name.'],
  [{ opencode: {} }, 'Choose an OpenCode theme name or definition, not both.'],
  [
    { opencode: { name: 'a', definition: {} } },
    'Choose an OpenCode theme name or definition, not both.',
  ],
  [{ opencode: { name: 'a', mode: 'night' } }, 'Invalid OpenCode theme mode.'],
  [{ opencode: { definition: { base: {}, extra: {} } } }, unsupported],
  [defined({}, {}), palettes],
  [defined({}, { dark: {}, $schema: 'other' }), 'Unsupported OpenCode theme schema.'],
  [defined(nested(13)), 'Agent theme definition is too complex.'],
  [defined({ a_b: '#abc' }), 'Invalid agent theme token.'],
  [defined({ constructor: '#abc' }), 'Invalid agent theme token.'],
  [defined({ a: '#abcde' }), tokens],
  [defined({ a: 7 }), tokens],
  [defined({ a: ['red'] }), tokens],
  [defined({ categorical: ['#abc'] }), tokens],
  [defined({}, { dark: {}, light: '#abc' }), tokens],
  [
    defined(
      Object.fromEntries(
        Array.from({ length: 900 }, (_, key) => [`a${key}`, `$${'a'.repeat(80)}`]),
      ),
    ),
    'Agent themes exceed 64 KiB.',
  ],
])('refuses %j', (themes, sentence) => {
  expect(() => parseAgentThemes(themes)).toThrow(new Error(sentence))
})
