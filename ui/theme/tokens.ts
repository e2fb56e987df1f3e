import { PLUGIN_THEME_TOKENS } from '@zarvo/plugin-sdk/theme-tokens'

/**
 * What a theme may set and a snapshot carries: type first, then every colour of the interface, of which
 * plugins set most. Sizes follow the text size, and the colours that people give to their content are
 * never a theme's to change, so neither is here.
 */
export const THEME_TOKENS = [
  '--ed-ui-font-size',
  '--ed-font-sans',
  '--ed-font-mono',
  ...PLUGIN_THEME_TOKENS,
  '--ed-popover-shadow',
  '--ed-destructive-solid',
  '--ed-control',
  '--ed-control-border',
  '--ed-control-hover',
  '--ed-control-shadow',
] as const

export type ThemeToken = (typeof THEME_TOKENS)[number]
